/*
 * Tests the local page server over real HTTP and WebSocket connections: who is let in, how the
 * page gets its start data, and how media files are sent. One server and one temporary folder
 * serve the whole file, and ask sends requests with the right cookie unless a test overrides it.
 * Media tests add their own files to that folder, among them a very large one, a pipe and one that
 * shrinks. Since descriptors are looked up in /proc and the pipe is made with mkfifo, it needs
 * Linux.
 */
import { execFileSync } from 'node:child_process';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readlinkSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { get, type IncomingMessage, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { type PageServer, startServer } from '#desktop/host/server';

const folder = mkdtempSync(join(tmpdir(), 'server-'));
const pageFolder = join(folder, 'page');
/**
 * The note would end the script element early if it were written as it is, and $& would turn into
 * the matched text if it were passed to replace as a plain string.
 */
const boot = { windowId: 3, platform: 'linux', storage: { note: '</script><script>alert("$&")' } };
let server: PageServer;
let cookie: string;

beforeAll(async () => {
  mkdirSync(join(pageFolder, 'assets'), { recursive: true });
  writeFileSync(join(pageFolder, 'index.html'), '<!doctype html><head><title>t</title></head>');
  writeFileSync(join(pageFolder, 'assets', 'a.js'), 'let a;');
  // Lies beside the page folder, so the page's own addresses must not reach it.
  writeFileSync(join(folder, 'secret.txt'), 'secret');
  server = await startServer({
    pageFolder,
    bootData: () => boot,
    call: async () => null,
    connected: () => {},
  });
  cookie = `${server.cookie.name}=${server.cookie.value}`;
});

afterAll(async () => {
  await server.stop();
  rmSync(folder, { recursive: true });
});

/**
 * Resolves as soon as the headers are there, with the body still unread. Headers given by the
 * caller come after the cookie and can so replace it.
 */
function ask(path: string, headers: Record<string, string> = {}, method = 'GET'): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    request(server.origin + path, { method, headers: { cookie, ...headers } }, resolve)
      .on('error', reject)
      .end();
  });
}

describe('who gets in', () => {
  // The headers are made by functions because the table is read before beforeAll has started the
  // server.
  const strangers: [string, () => Record<string, string>][] = [
    ['a program without the cookie', () => ({ cookie: '' })],
    ['a program with a wrong secret', () => ({ cookie: `${server.cookie.name}=${'x'.repeat(43)}` })],
    ['a page of another local port', () => ({ 'sec-fetch-site': 'same-site' })],
    ['a script of another origin', () => ({ origin: 'http://127.0.0.1:1' })],
    [
      'a name that points to this machine',
      () => ({ host: server.origin.replace('http://127.0.0.1', 'a.test') }),
    ],
  ];

  test.each(strangers)('%s is refused everywhere', async (_who, headers) => {
    // Even a path that does not exist answers 403, so strangers cannot find out what is there.
    for (const path of [
      '/',
      '/assets/a.js',
      '/none',
      `/media/${encodeURIComponent(join(folder, 'secret.txt'))}`,
    ]) {
      expect((await ask(path, headers())).statusCode).toBe(403);
    }
    expect((await ask('/call?window=3', headers(), 'POST')).statusCode).toBe(403);
    const socket = new WebSocket(`${server.origin}/socket`, { headers: { cookie, ...headers() } });
    const [, answer] = await new Promise<[unknown, IncomingMessage]>((resolve) => {
      // The event comes when the handshake is answered with something other than an upgrade. If
      // the socket were let in, the promise would stay open and the test would run into its time
      // limit.
      socket.on('unexpected-response', (...refusal) => resolve(refusal));
    });
    expect(answer.statusCode).toBe(403);
  });

  test('a new window waits for its page until it is let in, then asks again with its cookie', async () => {
    const letIn = server.expectWindow(4);
    const early = ask('/?window=4', { cookie: '' });
    // The timer yields undefined, so this result means that the request is still waiting.
    expect(await Promise.race([early, setTimeout(100)])).toBeUndefined();
    letIn();
    const { statusCode, headers } = await early;
    // The redirect leads to the same address, which makes the browser ask again, now with its
    // cookie.
    expect([statusCode, headers.location]).toEqual([307, '/?window=4']);
    expect((await ask('/?window=4')).statusCode).toBe(200);
    // Being let in counts for the waiting request and does not open the window's address to later
    // ones without a cookie.
    expect((await ask('/?window=4', { cookie: '' })).statusCode).toBe(403);
  });
});

describe('the page', () => {
  test('finds its start data, whatever the stored texts hold', async () => {
    const answer = await ask('/?window=3', { 'sec-fetch-site': 'none' });
    expect(answer.headers['content-security-policy']).toContain("script-src 'self';");
    // The match ends at the first closing tag, so a stored text that was not escaped would cut the
    // JSON short and parsing would fail.
    const [, json = ''] = /id="desktop-boot">(.*?)<\/script>/.exec(await text(answer)) ?? [];
    expect(JSON.parse(json)).toEqual(boot);
  });

  test('gets scripts as scripts, and nothing from outside its folder', async () => {
    expect((await ask('/assets/a.js')).headers['content-type']).toContain('text/javascript');
    // The slash is encoded so that the path arrives as one piece and turns into ../ only when
    // decoded.
    expect((await ask('/..%2Fsecret.txt')).statusCode).toBe(404);
  });
});

describe('media files', () => {
  const addressOf = (name: string) => `/media/${encodeURIComponent(join(folder, name))}`;
  const openFiles = () =>
    readdirSync('/proc/self/fd').filter((descriptor) => {
      try {
        return readlinkSync(`/proc/self/fd/${descriptor}`).startsWith(folder);
      } catch {
        return false;
      }
    });

  beforeAll(() => {
    writeFileSync(join(folder, 'clip.MP4'), Buffer.alloc(1000, 'x'));
    writeFileSync(join(folder, 'empty.avi'), '');
    writeFileSync(join(folder, '50% of #1? ü.png'), 'picture');
    writeFileSync(join(folder, 'long.mov'), '');
    // Gives the file a size of 5 GiB, beyond what 32 bits can count, without writing any content.
    truncateSync(join(folder, 'long.mov'), 5 * 2 ** 30);
    // Opening a pipe to read waits for a writer, so the server must answer 404 instead of hanging
    // on it.
    execFileSync('mkfifo', [join(folder, 'pipe.mp4')]);
  });

  const MB = 2 ** 20;
  // An open range of a large file is cut to 8 MB: from 5000000000 it ends at 5000000000 + 8388608
  // - 1 = 5008388607. Near the end less is left, 5368709120 - 5368709000 = 120 bytes. An empty
  // file has no first byte, so even bytes=0- cannot be met.
  test.each([
    ['clip.MP4', undefined, 200, undefined, 1000],
    ['clip.MP4', 'bytes=0-', 206, 'bytes 0-999/1000', 1000],
    ['clip.MP4', 'bytes=100-199', 206, 'bytes 100-199/1000', 100],
    ['clip.MP4', 'bytes=-500', 206, 'bytes 0-500/1000', 501],
    ['clip.MP4', 'lines=1-2', 206, 'bytes 0-999/1000', 1000],
    ['clip.MP4', 'bytes=1000-', 416, 'bytes */1000', 0],
    ['clip.MP4', 'bytes=0-1000', 416, 'bytes */1000', 0],
    ['clip.MP4', 'bytes=9-3', 416, 'bytes */1000', 0],
    ['empty.avi', undefined, 200, undefined, 0],
    ['empty.avi', 'bytes=0-', 416, 'bytes */0', 0],
    ['long.mov', 'bytes=5000000000-', 206, `bytes 5000000000-${5e9 + 8 * MB - 1}/5368709120`, 8 * MB],
    ['long.mov', 'bytes=5368709000-', 206, 'bytes 5368709000-5368709119/5368709120', 120],
  ])('%s asked for %s answers %i', async (name, range, status, contentRange, length) => {
    const answer = await ask(`${addressOf(name)}?v=2`, range === undefined ? {} : { range });
    expect(answer.statusCode).toBe(status);
    expect(answer.headers['content-range']).toBe(contentRange);
    expect(answer.headers['content-length']).toBe(String(length));
    expect((await text(answer)).length).toBe(length);
  });

  // The type goes by the ending, in capitals too. An address that ends in the middle of an escape
  // is malformed and answers 400, while a zero byte decodes well but can name no file, hence 404.
  test.each([
    [addressOf('clip.MP4'), 200, 'video/mp4'],
    [addressOf('empty.avi'), 200, 'application/octet-stream'],
    [addressOf('50% of #1? ü.png'), 200, 'image/png'],
    [addressOf('gone.mp4'), 404, 'text/plain'],
    [addressOf('pipe.mp4'), 404, 'text/plain'],
    ['/media/%2Ftmp%2', 400, 'text/plain'],
    ['/media/%00', 404, 'text/plain'],
  ])('%s answers %i as %s', async (address, status, type) => {
    const answer = await ask(address, {}, 'HEAD');
    expect([answer.statusCode, answer.headers['content-type']]).toEqual([status, type]);
  });

  test('players that stand still leave the browser connections for others', async () => {
    const open = () => ask(addressOf('long.mov'), { range: 'bytes=0-' });
    const lengthOf = ({ headers }: IncomingMessage) => Number(headers['content-length']) / MB;
    // The bodies stay unread, so each answer keeps its connection busy, as a paused player does.
    const parked = [];
    for (let player = 0; player < 8; player += 1) parked.push(await open());
    const lengths = parked.map(lengthOf);
    // The first gets a full piece of 8 MB; with the others still open, the last gets 1 MB. No more
    // than three may hold a larger piece at once.
    expect([lengths[0], lengths.at(-1)]).toEqual([8, 1]);
    expect(lengths.filter((length) => length > 1).length).toBeLessThanOrEqual(3);
    for (const answer of parked) answer.destroy();
    // The server learns of the closed connections a little later, so this asks repeatedly. Each
    // answer is destroyed at once, or the attempts themselves would use up the large pieces.
    await expect.poll(async () => lengthOf((await open()).destroy())).toBe(8);
  });

  test('a picture is sent again only when it has changed', async () => {
    const address = addressOf('50% of #1? ü.png');
    const { etag = '' } = (await ask(address)).headers;
    expect((await ask(address, { 'if-none-match': etag })).statusCode).toBe(304);
    // The old tag must no longer match, so the new content comes in full.
    writeFileSync(join(folder, '50% of #1? ü.png'), 'another one');
    expect(await text(await ask(address, { 'if-none-match': etag }))).toBe('another one');
  });

  test('500 dropped requests leave no file open', async () => {
    const drop = (index: number) =>
      new Promise<void>((resolve) => {
        const headers = { cookie, range: `bytes=${index * MB}-` };
        const asked = get(server.origin + addressOf('long.mov'), { headers }, (answer) => {
          answer.once('data', () => asked.destroy());
        });
        // Some are dropped before their answer has begun.
        if (index % 5 === 0) void setTimeout(index % 4).then(() => asked.destroy());
        // Dropping a request before its answer raises an error, which is expected here. close
        // follows in either case, so the promise settles.
        asked.on('error', () => {}).on('close', resolve);
      });
    for (let index = 0; index < 500; index += 10) {
      await Promise.all(Array.from({ length: 10 }, (_, offset) => drop(index + offset)));
    }
    // Files may be closed shortly after their connections, hence the repeated look.
    await expect.poll(openFiles).toEqual([]);
  });

  test('a file that shrinks while it is read ends in an error, not in waiting', async () => {
    const path = join(folder, 'shrinking.wav');
    writeFileSync(path, '');
    truncateSync(path, 200 * MB);
    const answer = await ask(addressOf('shrinking.wav'));
    // The headers have already promised 200 MB, and the unread body holds the server back, so it
    // meets the new end halfway. It can then only break the connection off; otherwise the reader
    // would wait for the missing bytes.
    truncateSync(path, 100 * MB);
    await expect(text(answer)).rejects.toThrow('aborted');
  });
});
