import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { type AddressInfo, connect, createServer, type Server } from 'node:net';
import { isRunning } from '#desktop/host/isRunning';
import { writeWholeFile } from './partFile';

const ANSWER_LIMIT_MS = 2000;

/**
 * Shows other running copies of the program that this one lives. The mark is a text with the number of a port of
 * this machine that answers with the mark's name, and the id of the process that holds it. The system closes the port
 * with the process, however that ends. Both numbers are soon given to others, but hardly to one and the same.
 */
export class LifeMark {
  readonly #name: string;
  #server: Server | undefined;

  constructor(name: string) {
    this.#name = name;
  }

  /** Keeps it in a file. */
  async write(path: string): Promise<void> {
    await writeWholeFile(path, await this.text());
  }

  async text(): Promise<string> {
    if (!this.#server) {
      const server = createServer((socket) => socket.on('error', () => {}).end(this.#name));
      server.listen(0, '127.0.0.1').unref();
      await once(server, 'listening');
      this.#server = server;
    }
    return `${(this.#server.address() as AddressInfo).port} ${process.pid}`;
  }
}

/** Whether the run that wrote a mark to a file still lives. */
export async function isAlive(path: string, name: string): Promise<boolean> {
  let text: string;
  try {
    text = await readFile(path, 'utf8');
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ENOENT';
  }
  return await showsLife(text, name);
}

/** Whether the run whose mark a text begins with still lives. One that is too busy to answer does. */
export async function showsLife(text: string, name: string): Promise<boolean> {
  // Earlier versions gave the port alone.
  const [port = 0, processId] = text.split(' ').map(Number);
  if (!(port > 0 && port < 65536)) return false;
  // Without its process somebody else has the port, and could keep whoever asks waiting.
  if (processId !== undefined && !isRunning(processId)) return false;
  return new Promise((resolve) => {
    let answer = '';
    const socket = connect(port, '127.0.0.1').setEncoding('utf8').setTimeout(ANSWER_LIMIT_MS);
    socket.on('data', (text) => {
      answer += text;
      if (answer.length >= name.length) socket.destroy();
    });
    socket.on('timeout', () => {
      resolve(true);
      socket.destroy();
    });
    socket.on('error', () => {});
    socket.on('close', () => resolve(answer === name));
  });
}
