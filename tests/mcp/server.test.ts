/*
 * Tests the server over real connections on a free port, started before and stopped after each
 * test. Its tool caller never answers by itself: it puts each call into calls with a function that
 * answers it, so a test decides when and in which order that happens. Ordinary requests use fetch
 * or the official client, while bare sockets send unfinished and oversized ones. The last test
 * drives WindowTools directly, with a window of its own and a false clock.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { promisify } from 'node:util';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { McpServer } from '#main/mcp/mcpServer';
import { WindowTools } from '#main/mcp/windowTools';
import { type McpToolResult, mcpText } from '#shared/types/mcp';
import { freePort } from '../support/processes';

let port: number;
let calls: { name: string; answer: (text: string) => void }[];
let server: McpServer;

beforeEach(async () => {
  port = await freePort();
  calls = [];
  // The promise stays open until a test calls answer, which is how a request can be kept running
  // while the server stops.
  const callTool = (name: string) =>
    new Promise<McpToolResult>((resolve) => {
      calls.push({ name, answer: (text) => resolve(mcpText(text)) });
    });
  server = new McpServer(callTool, { name: 'sorvane', version: '1' });
  expect(await server.start(port)).toEqual({ running: true, port, error: null });
});
// Some tests have stopped the server already, so stopping twice must do no harm.
afterEach(() => server.stop());

const PING = '{"jsonrpc":"2.0","id":1,"method":"ping"}';
const CALL = '{"jsonrpc":"2.0","id":1,"method":"tools/call","params":{"name":"get_project"}}';

/**
 * The options come last, so they can replace both the method and the body, as the GET case does.
 */
async function post(body: string, path = '/mcp', options: RequestInit = {}): Promise<[number, string]> {
  const response = await fetch(`http://127.0.0.1:${port}${path}`, { method: 'POST', body, ...options });
  return [response.status, await response.text()];
}

/** A connection of one's own, to send what no client would. */
async function connection(): Promise<Socket> {
  const socket = connect(port, '127.0.0.1');
  // A socket error that nobody listens to would end the test run, and the server may well cut
  // these connections off.
  socket.on('error', () => {});
  await once(socket, 'connect');
  return socket;
}

/**
 * The length is only a claim, so a test can promise more than it sends.
 */
function head(length: number): string {
  return `POST /mcp HTTP/1.1\r\nHost: localhost\r\nContent-Length: ${length}\r\n\r\n`;
}

test('the official client connects, lists the tools and has 100 calls answered at once', async () => {
  const client = new Client({ name: 'test', version: '1' });
  await client.connect(new StreamableHTTPClientTransport(new URL(`http://localhost:${port}/mcp`)));
  expect((await client.listTools()).tools).toHaveLength(14);
  const asked = Array.from({ length: 100 }, () => client.callTool({ name: 'get_project' }));
  // All the calls must be open before the first is answered. A server that took them one by one
  // would stay at 1.
  await expect.poll(() => calls).toHaveLength(100);
  for (const [index, { answer }] of calls.entries()) answer(`answer ${index}`);
  const texts = (await Promise.all(asked)).map(({ content }) => JSON.stringify(content));
  // Each call got an answer of its own: one delivered twice would make the set smaller.
  expect(new Set(texts).size).toBe(100);
  await client.close();
});

test.each<[number, string, string, RequestInit?]>([
  [200, '"result":{}', PING],
  [202, '', '{"jsonrpc":"2.0","method":"notifications/initialized"}'],
  [400, '-32700', '{'],
  [403, 'not web pages', PING, { headers: { Origin: 'http://localhost:3000' } }],
  [405, '', '', { method: 'GET', body: null }],
])('status %i: %s', async (status, words, body, options) => {
  // A query after the path does not matter, while a further slash does, as a later test shows.
  expect(await post(body, '/mcp?session=1', options)).toEqual([status, expect.stringContaining(words)]);
});

// Only root may become another account. Where there is no getuid the comparison is false, and the
// test is skipped.
test.runIf(process.getuid?.() === 0)('another account of this machine is refused', async () => {
  const code = (uid: number) => `process.setuid(${uid});
    fetch('http://127.0.0.1:${port}/mcp', { method: 'POST', body: ${JSON.stringify(PING)} })
    .then(async (answer) => console.log(answer.status, await answer.text()))`;
  // Node.js may lie where only root may look for it.
  const asAccount = async (uid: number) =>
    (await promisify(execFile)(process.execPath, ['-e', code(uid)])).stdout;
  // Root runs the same script as a check: its 200 shows that the 403 comes from the account and
  // not from the script.
  expect([await asAccount(65534), await asAccount(0)]).toEqual([
    expect.stringMatching(/^403 .*only the account that runs Sorvane/),
    expect.stringMatching(/^200 /),
  ]);
});

test('only one path is served', async () => {
  expect(await post(PING, '/mcp/')).toEqual([404, '{"error":"Not found. The MCP endpoint is /mcp."}']);
});

test('a body that is too large is cut off, and others are still served', async () => {
  // 5,000,000 bytes are promised and 4,300,000 sent, so the server has to close before the body is
  // complete. That nothing was read shows that it sent no answer first.
  const socket = await connection();
  const closed = new Promise((resolve) => socket.on('close', resolve));
  socket.write(head(5_000_000));
  socket.write(Buffer.alloc(4_300_000, ' '));
  await closed;
  expect(socket.bytesRead).toBe(0);
  expect((await post(PING))[0]).toBe(200);
});

test('switched off means off: kept and half-sent requests end, a running call is still answered', async () => {
  // One connection has its answer and is idle, one has sent 10 characters of its body, and one
  // waits for a tool.
  const [kept, half, calling] = await Promise.all([connection(), connection(), connection()]);
  kept.write(head(PING.length) + PING);
  await once(kept, 'data');
  half.write(head(PING.length) + PING.slice(0, 10));
  calling.write(head(CALL.length) + CALL);
  // The call must have reached the tool before the server stops, or it would not count as running.
  await expect.poll(() => calls).toHaveLength(1);

  // Listened for before stopping, as the sockets may close meanwhile and an event that has passed
  // would be waited for in vain.
  const closed = [kept, half].map((socket) => once(socket, 'close'));
  // Has to resolve while the call is still open: the answer is given only further down, so a stop
  // that waited for it would hang.
  expect(await server.stop()).toEqual({ running: false, port, error: null });
  await Promise.all(closed);
  await expect(post(PING)).rejects.toThrow();
  calls[0]?.answer('done before the end');
  expect(String(await once(calling, 'data'))).toContain('done before the end');
  await once(calling, 'close');
});

test('the last switch counts, however quickly it follows', async () => {
  // None is awaited before the next is asked for. Each must still report its own outcome, in the
  // order of asking.
  const states = await Promise.all([server.stop(), server.start(port), server.start(port), server.stop()]);
  expect(states.map(({ running }) => running)).toEqual([false, true, true, false]);
  await expect(post(PING)).rejects.toThrow();
});

test('a taken port is named', async () => {
  // The server from beforeEach holds the port and has to let go of it before another can listen
  // there.
  await server.stop();
  const other = createServer().listen(port, '127.0.0.1');
  await once(other, 'listening');
  const error = `port ${port} is in use by another program`;
  expect(await server.start(port)).toEqual({ running: false, port, error });
  other.close();
});

test('a window that is not there or never answers ends the call with a word', async () => {
  const pushed: unknown[] = [];
  const window = { isLoaded: false, push: (_: string, call: unknown) => pushed.push(call) };
  const tools = new WindowTools(() => [window as never]);
  expect(await tools.callInWindow('get_project', {})).toEqual(
    mcpText('Sorvane: the editor window is not ready.', true),
  );

  // The tools hold this same object, so they see the change without being made anew.
  window.isLoaded = true;
  // Comes before the calls, so that their time limits run on the false clock and two minutes pass
  // at once.
  vi.useFakeTimers();
  try {
    const [late, soon] = [tools.callInWindow('get_project', {}), tools.callInWindow('save_project', {})];
    // The first id is 1, so the call that was turned away above used none.
    expect(pushed).toEqual([
      { id: 1, name: 'get_project', args: {} },
      { id: 2, name: 'save_project', args: {} },
    ]);
    // Both calls begin at the same moment, yet only get_project may have ended after 120 s:
    // save_project has to be still open for its reply below.
    vi.advanceTimersByTime(120_000);
    expect(await late).toEqual(mcpText('Sorvane: get_project got no answer from the editor in 120 s.', true));
    // A reply to a call that has already ended must be passed over without an error.
    tools.reply(1, mcpText('too late'));
    tools.reply(2, mcpText('in time'));
    expect(await soon).toEqual(mcpText('in time'));
  } finally {
    vi.useRealTimers();
  }
});
