import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { createServer, type Server } from 'node:net';
import puppeteer, { type Browser } from 'puppeteer-core';

const CONNECT_LIMIT_MS = 60_000;
const END_LIMIT_MS = 20_000;
const ORDER_MS = 300;

/**
 * Systems give out ports above these by themselves, and would give this one to whatever starts before its owner, such as
 * the program's own server. Each process of the tests has some for itself, and holds the first of them to show it: two
 * that were given the same port would both work the one program that gets it.
 */
const PORTS = { first: 11_000, last: 31_000, ofProcess: 100 };
let ownPorts: Promise<number> | undefined;
let portsGiven = 0;

export async function freePort(): Promise<number> {
  ownPorts ??= holdPorts();
  const held = await ownPorts;
  for (;;) {
    portsGiven += 1;
    const port = held + 1 + (portsGiven % (PORTS.ofProcess - 1));
    const server = await listenAt(port);
    if (!server) continue;
    server.close();
    await once(server, 'close');
    return port;
  }
}

async function holdPorts(): Promise<number> {
  for (let port = PORTS.first; port < PORTS.last; port += PORTS.ofProcess) {
    const server = await listenAt(port);
    if (!server) continue;
    server.unref();
    return port;
  }
  throw new Error('Too many processes of tests run at once.');
}

/** Null when somebody has the port. */
async function listenAt(port: number): Promise<Server | null> {
  const server = createServer().listen(port, '127.0.0.1');
  return await once(server, 'listening').then(
    () => server,
    () => null,
  );
}

/** Waits for the debugging port that a process is about to open, and gives up when the process ends. */
export async function connectBrowser(port: number, owner: ChildProcess): Promise<Browser> {
  const deadline = Date.now() + CONNECT_LIMIT_MS;
  for (;;) {
    try {
      return await puppeteer.connect({
        browserURL: `http://127.0.0.1:${port}`,
        defaultViewport: null,
        networkEnabled: false,
      });
    } catch (error) {
      if (hasEnded(owner) || Date.now() > deadline) throw error;
      await new Promise((next) => setTimeout(next, 25));
    }
  }
}

function hasEnded(child: ChildProcess): boolean {
  return child.exitCode !== null || child.signalCode !== null;
}

/** The program takes the first signal for a question and a later one for an order. */
export async function endProcess(child: ChildProcess): Promise<void> {
  if (hasEnded(child)) return;
  const ended = once(child, 'exit');
  child.kill('SIGTERM');
  const order = setInterval(() => child.kill('SIGTERM'), ORDER_MS);
  const lastResort = setTimeout(() => child.kill('SIGKILL'), END_LIMIT_MS);
  await ended;
  clearInterval(order);
  clearTimeout(lastResort);
}
