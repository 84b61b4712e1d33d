/*
 * Runs the page's connection code against a real server in one process. Calls go from a page
 * through the server to the handlers below and come back as values or errors, and pushes go the
 * other way. Both ends are kept as they open, the server's in pages and the page's in sockets, so
 * a test can push to the newest one or break it off. Only sockets is emptied after each test,
 * which is why pages is read from its end.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type PageConnection, type PageServer, startServer } from '#desktop/host/server';
import { type Connection, connect } from '#desktop/page/connection';

/**
 * Each handler stands for one kind of answer: 1n can't be written as JSON, never leaves its call
 * open, and fail throws an error with a path that must not reach the page.
 */
const handlers: Record<string, (windowId: number, ...args: never[]) => unknown> = {
  count: (_windowId, ...args) => args.length,
  window: (windowId) => windowId,
  sum: (_windowId, { data }: { data: Uint8Array }) => data.reduce((sum, byte) => sum + byte, 0),
  levels: () => ({ levels: new Uint8Array([1, 2, 3]) }),
  large: () => ({ levels: new Uint8Array(7e6).fill(1) }),
  text: () => 'ü'.repeat(1e6),
  fail: () => {
    throw Object.assign(new RangeError('No such clip.'), { path: '/home/me' });
  },
  unsendable: () => 1n,
  never: () => new Promise(() => {}),
};

const pages: PageConnection[] = [];
const sockets: WebSocket[] = [];
let server: PageServer;

beforeAll(async () => {
  server = await startServer({
    pageFolder: '/none',
    bootData: (windowId) => ({ windowId, platform: 'linux', storage: {} }),
    // Being async, this turns what a handler throws at once into a rejected promise.
    call: async (windowId, name, args) => handlers[name]?.(windowId, ...(args as never[])),
    connected: (_windowId, connection) => pages.push(connection),
  });
});

afterAll(() => server.stop());

/** The page's own code, with what a browser adds to its requests. */
function openPage(windowId = 3): Connection {
  const headers = { cookie: `${server.cookie.name}=${server.cookie.value}` };
  // Adds the cookie and origin that the page's code can't set itself, and notes each socket,
  // including those opened when a connection comes back.
  class PageSocket extends WebSocket {
    constructor(address: string) {
      super(address, { headers, origin: server.origin });
      sockets.push(this);
    }
  }
  vi.stubGlobal('WebSocket', PageSocket);
  vi.stubGlobal('location', { host: new URL(server.origin).host });
  // Taken before the global is replaced; looked up inside the stub, fetch would be the stub
  // itself.
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (path: string, init: RequestInit) =>
    fetch(server.origin + path, { ...init, headers }),
  );
  return connect({ windowId, platform: 'linux', storage: {} });
}

afterEach(() => {
  for (const socket of sockets.splice(0)) {
    // Without its handler the page does not hear of the end, and opens no new connection after the
    // test.
    socket.onclose = null;
    socket.terminate();
  }
  vi.unstubAllGlobals();
});

test('calls are answered, each with its own value or failure', async () => {
  const page = openPage(5);
  const names = ['window', 'levels', 'fail', 'unsendable'];
  const answers = await Promise.allSettled(names.map((name) => page.call(name, [])));
  expect(answers).toMatchObject([
    { value: 5 },
    { value: { levels: new Uint8Array([1, 2, 3]) } },
    { reason: { name: 'RangeError', message: 'No such clip.' } },
    { reason: { name: 'TypeError', message: expect.stringContaining('BigInt') } },
  ]);
  expect(answers[2]).not.toHaveProperty('reason.path');
  // Undefined arguments at the end are dropped on the way, so three arguments count as 1.
  expect(await page.call('count', ['a', undefined, undefined])).toBe(1);
});

test('a recording of many pieces arrives whole', async () => {
  const data = new Uint8Array(50e6).fill(1);
  // With every byte a 1, the sum equals the length, and a lost piece would lower it.
  expect(await openPage().call('sum', [{ data }])).toBe(50e6);
});

test('large answers arrive whole, in whatever order', async () => {
  const page = openPage();
  const names = ['text', 'window', 'large'];
  const [text, window, large] = await Promise.all(names.map((name) => page.call(name, [])));
  expect([text, window]).toEqual(['ü'.repeat(1e6), 3]);
  const { levels } = large as { levels: Uint8Array };
  expect(Buffer.compare(levels, new Uint8Array(7e6).fill(1))).toBe(0);
});

test('pushes keep their order and reach exactly those who listen', async () => {
  const page = openPage();
  // Once a call is answered the connection stands, so the last entry of pages is this page's.
  await page.call('window', []);
  const heard: unknown[] = [];
  const listener = (payload: unknown) => heard.push(payload);
  const stop = page.listen('progress', listener);
  page.listen('progress', listener);
  for (let count = 0; count < 100; count++) pages.at(-1)?.push('progress', count);
  // The same listener is added twice, so 100 pushes are heard 200 times. Stopping then ends just
  // one of the two.
  await expect.poll(() => heard).toHaveLength(200);
  expect(heard).toEqual([...heard].sort((a, b) => Number(a) - Number(b)));
  stop();
  pages.at(-1)?.push('progress', 'once');
  // An answer comes after what was pushed before it, so "once" has arrived by the time this
  // returns.
  await page.call('window', []);
  expect(heard.filter((payload) => payload === 'once')).toHaveLength(1);
});

test('a lost connection fails the calls under way and comes back by itself', async () => {
  const page = openPage();
  await page.call('window', []);
  const closed = vi.fn();
  pages.at(-1)?.onClosed(closed);
  const pending = page.call('never', []);
  sockets.at(-1)?.terminate();
  await expect(pending).rejects.toThrow('The connection to the program was lost.');
  expect(await page.call('window', [])).toBe(3);
  expect(closed).toHaveBeenCalledOnce();
});

test('a page that loads again takes the place of the one before it', async () => {
  await openPage(8).call('window', []);
  const order: string[] = [];
  // The length is read when the old connection closes. That it still equals the count from before
  // shows that the old one is closed before the new one is announced.
  pages.at(-1)?.onClosed(() => order.push(`closed, ${pages.length} pages so far`));
  const before = pages.length;
  await openPage(8).call('window', []);
  expect(order).toEqual([`closed, ${before} pages so far`]);
});
