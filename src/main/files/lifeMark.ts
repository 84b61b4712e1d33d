import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { type AddressInfo, connect, createServer, type Server } from 'node:net';
import { writeWholeFile } from './partFile';

const ANSWER_LIMIT_MS = 2000;

/**
 * Shows other running copies of the program that this one lives. The mark is a file with the number of a port of
 * this machine that answers with the mark's name; the system closes the port with the process, however that ends.
 * (Process ids would not do: they are soon given to other programs.)
 */
export class LifeMark {
  readonly #name: string;
  #server: Server | undefined;

  constructor(name: string) {
    this.#name = name;
  }

  async write(path: string): Promise<void> {
    if (!this.#server) {
      const server = createServer((socket) => socket.on('error', () => {}).end(this.#name));
      server.listen(0, '127.0.0.1').unref();
      await once(server, 'listening');
      this.#server = server;
    }
    await writeWholeFile(path, String((this.#server.address() as AddressInfo).port));
  }
}

/** Whether the run that wrote a mark still lives. In doubt it does. */
export async function isAlive(path: string, name: string): Promise<boolean> {
  let port: number;
  try {
    port = Number(await readFile(path, 'utf8'));
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ENOENT';
  }
  if (!(port > 0 && port < 65536)) return false;
  return new Promise((resolve) => {
    let answer = '';
    const socket = connect(port, '127.0.0.1').setEncoding('utf8').setTimeout(ANSWER_LIMIT_MS);
    socket.on('data', (text) => {
      answer += text;
      if (answer.length >= name.length) socket.destroy();
    });
    // It may be too busy to answer.
    socket.on('timeout', () => {
      resolve(true);
      socket.destroy();
    });
    socket.on('error', () => {});
    socket.on('close', () => resolve(answer === name));
  });
}
