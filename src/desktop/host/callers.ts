import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';
import { promisify } from 'node:util';
import { findProgram } from './programs';

// Every account of a machine reaches the ports on its loopback address. Who is calling, only the system knows.

interface Call {
  readonly fromPort: number;
  readonly toPort: number;
}

const run = promisify(execFile);
const LIMITS = { timeout: 5000, windowsHide: true };
const answers = new WeakMap<Socket, Promise<boolean>>();

/** Whether the program at the other end of a connection is one of this user's, or of root, who may do anything. */
export function isFromThisUser(socket: Socket): Promise<boolean> {
  const answer = answers.get(socket) ?? findOut(socket);
  answers.set(socket, answer);
  return answer;
}

async function findOut({ remoteAddress, remotePort, localPort }: Socket): Promise<boolean> {
  // The machine has more such addresses, where others could have the same port.
  if (remoteAddress !== '127.0.0.1' || !remotePort || !localPort) return false;
  const call = { fromPort: remotePort, toPort: localPort };
  try {
    if (process.platform === 'linux') return await isInKernelTable(call);
    if (process.platform === 'win32') return await isInNetstat(call);
    return await isInLsof(call);
  } catch {
    return false;
  }
}

async function isInKernelTable({ fromPort, toPort }: Call): Promise<boolean> {
  const place = (port: number) => `0100007F:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  // Java and others call IPv4 addresses through IPv6 sockets.
  const tables = await Promise.all(
    ['tcp', 'tcp6'].map((name) => readFile(`/proc/net/${name}`, 'utf8').catch(() => '')),
  );
  const lines = tables.flatMap((table) => table.split('\n').map((line) => line.trim().split(/\s+/)));
  const caller = lines.find(([, from, to]) => from?.endsWith(place(fromPort)) && to?.endsWith(place(toPort)));
  const [account, file] = [caller?.[7], caller?.[9]];
  // One that was closed meanwhile has no file, and counts as root's.
  return file !== undefined && file !== '0' && [0, process.getuid?.()].includes(Number(account));
}

/** Unless root asks, macOS tells only of the user's own programs. */
async function isInLsof({ fromPort, toPort }: Call): Promise<boolean> {
  const own = ['-a', '-u', `${process.getuid?.()}`, `-iTCP:${fromPort}`];
  const { stdout } = await run('lsof', ['-nP', '-Fn', ...own], LIMITS);
  return stdout.split('\n').includes(`n127.0.0.1:${fromPort}->127.0.0.1:${toPort}`);
}

/** Windows lets a user end only programs of his own. */
async function isInNetstat({ fromPort, toPort }: Call): Promise<boolean> {
  const { stdout } = await run(findProgram('netstat') ?? 'netstat', ['-ano', '-p', 'TCP'], LIMITS);
  const caller = new RegExp(
    `127\\.0\\.0\\.1:${fromPort}\\s+127\\.0\\.0\\.1:${toPort}\\s.*\\s([1-9]\\d*)\\s*$`,
    'm',
  );
  const processId = Number(caller.exec(stdout)?.[1]);
  return processId > 0 && process.kill(processId, 0);
}
