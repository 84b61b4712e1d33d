/*
 * Checks how speech models and the recogniser are fetched, against an HTTP server on this
 * computer. Each test gets an empty folder and a new server, and sets the reply through the shared
 * `answer`; environment variables point the model and engine code at that server and give the
 * checksum to expect. Besides the results, the tests look at what is left on disk after a failure.
 */
import { createHash } from 'node:crypto';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { downloadFile } from '#main/captions/downloadFile';
import { ensureEngine, findEngine } from '#main/captions/engine';
import { ensureModel } from '#main/captions/models';
import { runProgram } from '#main/process/runProgram';
import { whisperModel } from '#shared/types/captions';

/**
 * The word is repeated to fill all 200,000 bytes, so a buffer of zeros has the same length and
 * differs only in its checksum.
 */
const MODEL = Buffer.alloc(200_000, 'speech');
const sumOf = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

let folder: string;
let server: Server;
let url: string;
let answer: (response: ServerResponse) => void;
let fractions: number[];
let cancel: AbortController;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-downloads-'));
  // `answer` is looked up at each request, so a test can change the reply while the server runs.
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  server = createServer((_request, response) => answer(response)).listen(0, '127.0.0.1');
  await new Promise((listening) => server.once('listening', listening));
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/file`;
  fractions = [];
  cancel = new AbortController();
});

afterEach(async () => {
  vi.unstubAllEnvs();
  // Some replies are never ended; their connections would keep the server from closing.
  server.closeAllConnections();
  server.close();
  await rm(folder, { recursive: true });
});

/**
 * A function, because `cancel` and `fractions` are replaced before each test.
 */
const options = () => ({ signal: cancel.signal, onFraction: (one: number) => fractions.push(one) });
const length = { 'content-length': MODEL.length };

test.each<[string, () => void]>([
  ['with a length', () => (answer = (response) => response.writeHead(200, length).end(MODEL))],
  ['without a length', () => (answer = (response) => response.writeHead(200).end(MODEL))],
])('a speech model %s is fetched once', async (how, serve) => {
  serve();
  vi.stubEnv('VELLOC_WHISPER_BASE_EN_URL', url);
  const get = () => ensureModel(folder, whisperModel('base.en'), options());
  // An address without a checksum is refused.
  await expect(get()).rejects.toThrow('VELLOC_WHISPER_BASE_EN_SHA256 is missing');
  vi.stubEnv('VELLOC_WHISPER_BASE_EN_SHA256', sumOf(MODEL));
  const path = await get();
  expect(path).toBe(join(folder, 'models/ggml-base.en.bin'));
  expect(await readFile(path)).toEqual(MODEL);
  // Without a length no fraction can be worked out, so none is reported and the list stays empty.
  expect(fractions.at(-1)).toBe(how === 'with a length' ? 1 : undefined);
  // A second request would now fail, so the same path can only come from the file already in the
  // folder.
  answer = (response) => response.writeHead(500).end();
  expect(await get()).toBe(path);
});

test.each<[string, (response: ServerResponse) => void, RegExp]>([
  ['a refusal', (response) => response.writeHead(404).end(), /^Download failed \(404 Not Found\) for http/],
  [
    'an altered file',
    (response) => response.writeHead(200, length).end(Buffer.alloc(MODEL.length)),
    /^Download is not the expected file: http/,
  ],
  [
    'a file cut short',
    (response) => {
      // Cuts the connection once the 1,000 bytes are written, while the header has promised
      // 200,000.
      response.writeHead(200, length).write(MODEL.subarray(0, 1000), () => response.destroy());
    },
    /^Download stopped early \(\d+ of 200000 bytes\) for http/,
  ],
  [
    'a file cut short without a length',
    (response) => response.writeHead(200).end(MODEL.subarray(0, 1000)),
    /^Download is not the expected file/,
  ],
  [
    'a server that stands still',
    (response) => response.writeHead(200, length).write(MODEL.subarray(0, 1000)),
    /^Download stands still: http/,
  ],
])('of %s nothing is kept', async (_, serve, message) => {
  answer = serve;
  const download = { url, sha256: sumOf(MODEL) };
  // The server that stands still neither ends nor closes its reply, so only this limit of half a
  // second ends that case.
  const fetching = downloadFile(download, join(folder, 'model.bin'), { ...options(), stallMs: 500 });
  await expect(fetching).rejects.toThrow(message);
  // An empty folder also rules out a partial file under another name.
  expect(await readdir(folder)).toEqual([]);
});

test('without a connection it says so, and where a model can be put by hand', async () => {
  // Names under .invalid are reserved and never resolve, so the lookup itself fails.
  vi.stubEnv('VELLOC_WHISPER_BASE_EN_URL', 'http://nowhere.invalid/file');
  vi.stubEnv('VELLOC_WHISPER_BASE_EN_SHA256', sumOf(MODEL));
  await expect(ensureModel(folder, whisperModel('base.en'), options())).rejects.toThrow(
    'There is no connection to nowhere.invalid. Are you online? ' +
      `You can also put ggml-base.en.bin into ${join(folder, 'models')} yourself.`,
  );
});

test('a cancelled download leaves nothing behind', async () => {
  answer = (response) => {
    // Cancels in the middle of the body: the reply has begun and is never ended.
    response.writeHead(200, length).write(MODEL.subarray(0, 1000), () => cancel.abort());
  };
  const download = { url, sha256: sumOf(MODEL) };
  await expect(downloadFile(download, join(folder, 'model.bin'), options())).rejects.toThrow('aborted');
  expect(await readdir(folder)).toEqual([]);
});

test('on Windows the recogniser is downloaded; an altered one is never unpacked, and no half of one is kept', async () => {
  await mkdir(join(folder, 'made/Release'), { recursive: true });
  // The capitals and the subfolder matter: the path expected below shows that the program is found
  // in spite of both.
  await writeFile(join(folder, 'made/Release/Whisper-CLI.exe'), 'program');
  await runProgram('tar', ['-cf', join(folder, 'engine.tar'), '-C', join(folder, 'made'), 'Release']);
  const archive = await readFile(join(folder, 'engine.tar'));
  const real = process.platform;
  // Put back in the finally block, or the next test would also run as if on Windows.
  Object.defineProperty(process, 'platform', { value: 'win32' });
  try {
    answer = (response) => response.writeHead(200).end(archive);
    vi.stubEnv('VELLOC_WHISPER_ENGINE_URL', url);
    // The checksum of other bytes, so the archive is refused before anything is unpacked.
    vi.stubEnv('VELLOC_WHISPER_ENGINE_SHA256', sumOf(MODEL));
    const root = join(folder, 'whisper');
    await expect(ensureEngine(root, options())).rejects.toThrow('not the expected file');
    expect(await findEngine(root)).toBeNull();

    // As far as the program's first bytes.
    const half = archive.subarray(0, 2 * 512 + 4);
    answer = (response) => response.writeHead(200).end(half);
    // The checksum fits the shortened archive, so the download passes and the failure comes from
    // unpacking.
    vi.stubEnv('VELLOC_WHISPER_ENGINE_SHA256', sumOf(half));
    await expect(ensureEngine(root, options())).rejects.toThrow();
    expect(await findEngine(root)).toBeNull();

    answer = (response) => response.writeHead(200).end(archive);
    vi.stubEnv('VELLOC_WHISPER_ENGINE_SHA256', sumOf(archive));
    expect(await ensureEngine(root, options())).toBe(join(root, 'engine/1.9.2/Release/Whisper-CLI.exe'));

    // Older Windows has no tar.
    const programs = join(folder, 'programs');
    await mkdir(programs);
    const unpack = `to=\${3##*-DestinationPath \\'}; echo > "\${to%\\'}/whisper-cli.exe"`;
    // A shell script takes PowerShell's place. From its third argument it cuts the folder between
    // "-DestinationPath '" and the closing quote, and writes an empty program there without
    // reading the archive.
    await writeFile(join(programs, 'powershell'), `#!/bin/sh\n${unpack}\n`, { mode: 0o755 });
    // With only this folder on the path tar can't be found, which leads to PowerShell.
    vi.stubEnv('PATH', programs);
    // A new root, as the first one already holds an engine.
    const other = join(folder, 'other');
    expect(await ensureEngine(other, options())).toBe(join(other, 'engine/1.9.2/whisper-cli.exe'));
  } finally {
    Object.defineProperty(process, 'platform', { value: real });
  }
});

test.runIf(process.platform === 'linux')('elsewhere it says how to get the recogniser', async () => {
  // The folder is empty, so no installed whisper-cli is found through the path.
  vi.stubEnv('PATH', folder);
  await expect(ensureEngine(folder, options())).rejects.toThrow(
    /^The caption engine \(whisper-cli\) is not installed\. On a Mac: brew install whisper-cpp, then try again\. On Linux: npm run whisper/,
  );
});
