import { type ChildProcess, spawn } from 'node:child_process';
import { tmpdir } from 'node:os';
import { createInterface } from 'node:readline';
import type { Readable, Writable } from 'node:stream';
import { utf8Locale } from './utf8Locale';

const KEPT_ERROR_LINES = 20;
const MAX_FOLDER_BYTES = 55;

export interface BrowserProcess {
  readonly input: Writable;
  readonly output: Readable;
  /** The last things it said on its error output. */
  readonly errorLines: readonly string[];
  /** Tells how it ended. */
  readonly end: Promise<string>;
  /** Ends it and all its helpers, without asking them. */
  kill(): void;
}

export function startBrowserProcess(
  program: string,
  switches: readonly string[],
  onProcessGone: (kind: string, reason: string) => void,
  environment: NodeJS.ProcessEnv = {},
): BrowserProcess {
  const child = spawnBrowser(program, switches, ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'], environment);
  const errorLines: string[] = [];

  createInterface({ input: child.stdio[2] as Readable }).on('line', (line) => {
    errorLines.push(line);
    if (errorLines.length > KEPT_ERROR_LINES) errorLines.shift();
    // The debugging protocol says nothing of this.
    const exitCode = /GPU process exited unexpectedly: exit_code=(-?\d+)/.exec(line)?.[1];
    if (exitCode) onProcessGone('gpu', `crashed (exit ${exitCode})`);
  });

  function kill(): void {
    if (child.pid === undefined) return;
    try {
      process.kill(process.platform === 'win32' ? child.pid : -child.pid, 'SIGKILL');
    } catch {
      // All of them have ended.
    }
  }

  const end = new Promise<string>((resolve) => {
    child.on('error', (error) => resolve(error.message));
    child.on('exit', (code, signal) => resolve(signal ? `ended by ${signal}` : `exit ${code}`));
  }).then((reason) => {
    kill();
    return reason;
  });

  return {
    input: child.stdio[3] as Writable,
    output: child.stdio[4] as Readable,
    errorLines,
    end,
    kill,
  };
}

/** A second process on a profile in use hands its window over to the first, and ends. */
export function passToRunningBrowser(program: string, switches: readonly string[]): Promise<void> {
  const child = spawnBrowser(program, switches, 'ignore');
  return new Promise((resolve, reject) => {
    child.on('error', reject);
    child.on('exit', () => resolve());
  });
}

function spawnBrowser(
  program: string,
  switches: readonly string[],
  stdio: 'ignore' | ('ignore' | 'pipe')[],
  environment: NodeJS.ProcessEnv = {},
): ChildProcess {
  return spawn(program, switches, {
    stdio,
    // A group of its own: Ctrl+C in a terminal reaches the program alone, which ends the browser in order.
    detached: process.platform !== 'win32',
    // The empty window takes its colour from here on Linux.
    env: { ...browserEnvironment(), GTK_THEME: 'Adwaita:dark', ...environment },
  });
}

/** This program's own, in which every browser starts and takes all names of files. */
export function browserEnvironment(): NodeJS.ProcessEnv {
  return { ...process.env, ...utf8Locale(), ...shortTemporaryFolder() };
}

/** The browser puts a socket there, whose path may have about a hundred bytes: with a longer one it doesn't start. */
function shortTemporaryFolder(): NodeJS.ProcessEnv {
  const isLong = process.platform !== 'win32' && Buffer.byteLength(tmpdir()) > MAX_FOLDER_BYTES;
  return isLong ? { TMPDIR: '/tmp' } : {};
}
