/*
 * Checks the two jobs that ask a Google model, the texts beside a video and the thumbnail,
 * together with the request function askModel. A local server gives the queued answers or plays a
 * fault, and both jobs share one key that is held in memory. The tests then look at the returned
 * status, the files in a temporary folder, the requests that reached the server and the collected
 * log. Several of them check that the key shows up in neither messages nor log.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GoogleApiKey } from '#main/google/apiKey';
import { askModel } from '#main/google/askModel';
import { jpegSize } from '#main/media/jpegSize';
import { PublishTexts } from '#main/publish/publishTexts';
import { Sealer } from '#main/secrets/sealer';
import { ThumbnailLog } from '#main/thumbnail/thumbnailLog';
import { ThumbnailMaker } from '#main/thumbnail/thumbnailMaker';
import type { ThumbnailLogEntry, ThumbnailRequest } from '#shared/types/thumbnail';
import { runFfmpeg } from '../support/ffmpeg';
import { StandInGoogle } from '../support/google';

const JPEG = Buffer.from('ffd8ffd9', 'hex');
/**
 * The nesting in which Gemini returns text; the jobs have to dig the words out of it.
 */
const words = (text: string) => ({ candidates: [{ content: { parts: [{ text }] } }] });
const picture = {
  candidates: [
    {
      content: {
        parts: [{ text: 'Bold!' }, { inlineData: { mimeType: 'image/jpeg', data: JPEG.toString('base64') } }],
      },
    },
  ],
};

let google: StandInGoogle;
let folder: string;
let key: GoogleApiKey;
let texts: PublishTexts;
let maker: ThumbnailMaker;
let log: ThumbnailLogEntry[];

beforeEach(async () => {
  google = await new StandInGoogle().start();
  vi.stubEnv('VELLOC_GOOGLE', google.address);
  folder = await mkdtemp(join(tmpdir(), 'velloc-models-'));
  // The keyring always fails, so the saved key exists only in this instance. Both makers must
  // therefore be given this same object.
  key = new GoogleApiKey(folder, new Sealer(() => Promise.reject(new Error('no keyring'))));
  await key.save('the-key', '');
  texts = new PublishTexts(key);
  log = [];
  // The last argument is the folder that catches pictures whose wanted place cannot be written.
  maker = new ThumbnailMaker(key, new ThumbnailLog((entry) => log.push(entry)), join(folder, 'kept'));
});

afterEach(async () => {
  vi.unstubAllEnvs();
  await google[Symbol.asyncDispose]();
  await rm(folder, { recursive: true });
});

const request = (changes = {}) => ({
  videoPath: join(folder, 'Movie.mp4'),
  transcript: '[0:01] Hello',
  durationSec: 60,
  ...changes,
});
const beside = (ending: string) => readFile(join(folder, `Movie-${ending}.txt`), 'utf8');

test('four texts are written beside the video, with the chapters of the markers', async () => {
  google.modelAnswers = [words('{"youtube":"About","facebook":"Post","hooks":["A","B"],"tags":["x"]}')];
  // Both calls start before either is awaited, so the second finds the first at work. It is
  // refused at once and does not use up the only queued answer.
  const [made, refused] = await Promise.all([
    texts.make(request({ chapters: 'Chapters\n0:00 Intro' })),
    texts.make(request()),
  ]);
  expect(refused).toMatchObject({ status: 'failed', message: 'Already writing them.' });
  expect(made.paths).toEqual(
    ['yt', 'fb', 'hooks', 'tags'].map((ending) => join(folder, `Movie-${ending}.txt`)),
  );
  expect(await beside('yt')).toBe('About\n\nChapters\n0:00 Intro\n');
  expect([await beside('hooks'), await beside('tags')]).toEqual(['A\nB\n', 'x\n']);
});

test('without captions or a key only the chapters are written, and the reason is told', async () => {
  const chapters = 'Chapters\n0:00 Intro';
  // A transcript of blanks counts as none. The chapters need no model, so they are written anyway.
  expect(await texts.make(request({ transcript: ' ', chapters }))).toMatchObject({
    status: 'chapters',
    message: 'the edit has no captions to write summaries from',
  });
  expect(await beside('yt')).toBe(`${chapters}\n`);
  await key.clear();
  expect((await texts.make(request({ chapters }))).message).toBe('no Google API key is saved in Settings');
  // With neither key nor chapters there is nothing to write, which has a status of its own.
  expect((await texts.make(request())).status).toBe('nokey');
  expect(google.asked).toEqual([]);
});

test('a model that fails leaves the chapters, and its answer never shows the key', async () => {
  // The error text repeats the key, so passing it on unchanged would show it in the window and in
  // the log.
  const repeated = `{"error":{"message":"Consumer 'api_key:the-key' has been suspended."}}`;
  google.fault = (_, response) => Boolean(response.writeHead(403).end(repeated));
  const message = "Google said 403: Consumer 'api_key:(hidden)' has been suspended.";
  const chapters = 'Chapters\n0:00 Intro';
  expect(await texts.make(request({ chapters }))).toMatchObject({ status: 'chapters', message });
  expect(await beside('yt')).toBe(`${chapters}\n`);
  // Only the list of chapters is replaced: words that the user typed above it survive a run in
  // which the model fails.
  await writeFile(join(folder, 'Movie-yt.txt'), 'My own words.\n\nChapters\n0:00 Old\n');
  await texts.make(request({ chapters }));
  expect(await beside('yt')).toBe(`My own words.\n\n${chapters}\n`);
  expect(await maker.make(await thumbnail())).toMatchObject({ status: 'failed', message });
  expect(JSON.stringify(log)).not.toContain('the-key');
});

test('a model that stalls in the middle of its answer is given up, or cancelled', async () => {
  // Sends the headers and half of the body, then nothing more. A time limit that ended with the
  // headers would wait forever here.
  google.fault = (_, response) => Boolean(response.writeHead(200).write('{"candidates":'));
  const ask = (signal?: AbortSignal) =>
    askModel({
      apiKey: 'the-key',
      model: 'm',
      body: '{}',
      limitMs: signal ? 60_000 : 200,
      lateMessage: 'Too late.',
      ...(signal && { signal }),
    });
  await expect(ask()).rejects.toThrow('Too late.');
  await expect(ask(AbortSignal.timeout(200))).rejects.toThrow(/timeout/);
});

// Three stages of failure: a complete refusal, a connection lost after the first byte of the body,
// and one lost before any answer.
test.each<[string, StandInGoogle['fault'], string | RegExp]>([
  [
    'refuses',
    (_, response) => Boolean(response.writeHead(429).end('{"error":{"message":"Quota."}}')),
    'Google said 429: Quota.',
  ],
  [
    'breaks off',
    ({ socket }, response) => response.writeHead(200).write('{', () => socket.destroy()),
    /^Could not reach Google: /,
  ],
  ['is not there', ({ socket }) => Boolean(socket.destroy()), /^Could not reach Google: fetch failed \(/],
])('a model that %s is told in words, and may be asked again', async (_, fault, message) => {
  google.fault = fault;
  const failed = { status: 'failed', message: expect.stringMatching(message) };
  expect(await texts.make(request())).toMatchObject(failed);
  // The same message again, and not "Already writing them.", shows that a failure releases the
  // lock.
  expect(await texts.make(request())).toMatchObject(failed);
});

async function thumbnail(changes: Partial<ThumbnailRequest> = {}): Promise<ThumbnailRequest> {
  const shot = join(folder, 'Frame.png');
  // Makes a real picture of 3200 x 1800, twice the width that is sent, so that the scaling can be
  // checked.
  await runFfmpeg(['-y', '-f', 'lavfi', '-i', 'color=red:s=3200x1800', '-frames:v', '1', shot]);
  const outputPath = join(folder, 'Movie.thumbnail.png');
  return { srtText: 'Hello', shotPaths: [shot], aspect: '16:9', notes: '', outputPath, ...changes };
}

test('a thumbnail is written as what it is, never over another file, and told step by step without the key', async () => {
  google.modelAnswers = [picture];
  // The wanted name ends in .png but the model sends a JPEG, so the ending changes to .jpg. That
  // name is taken by this file, which leads to Movie.thumbnail-1.jpg.
  await writeFile(join(folder, 'Movie.thumbnail.jpg'), 'mine');
  const asked = await thumbnail();
  // Eleven pictures and a text file go in. The text file is dropped and ten pictures are sent,
  // which is the limit.
  const made = await maker.make({ ...asked, shotPaths: [...Array(11).fill(asked.shotPaths[0]), '/a.txt'] });
  expect(made).toMatchObject({ status: 'done', message: 'Bold!' });
  expect(made.outputPath).toBe(join(folder, 'Movie.thumbnail-1.jpg'));
  expect(await readFile(made.outputPath)).toEqual(JPEG);
  // Parts without a picture become empty lists, which flatMap removes.
  const shots = google.prompts[0]?.contents[0]?.parts.flatMap(({ inlineData }) => inlineData ?? []) ?? [];
  expect(shots).toHaveLength(10);
  expect(jpegSize(Buffer.from(shots[0]?.data ?? '', 'base64'))).toEqual({ width: 1600, height: 900 });
  expect(log.map(({ level }) => level)).toEqual(['info', 'send', 'reply', 'ok']);
  expect(JSON.stringify(log)).not.toContain('the-key');
});

test('a picture that cannot be written where it was wanted is kept', async () => {
  google.modelAnswers = [picture];
  // An ordinary file stands where the wanted path needs a folder, so writing there must fail on
  // any system.
  await writeFile(join(folder, 'file'), '');
  const made = await maker.make(await thumbnail({ outputPath: join(folder, 'file/Movie.png') }));
  expect(made).toMatchObject({ status: 'done', outputPath: join(folder, 'kept/Movie.jpg') });
  expect(await readFile(made.outputPath)).toEqual(JPEG);
});

test('a thumbnail can be cancelled while the answer comes, and what it lacks is told', async () => {
  google.fault = (_, response) => Boolean(response.writeHead(200).write('{'));
  const asked = await thumbnail();
  const making = maker.make(asked);
  // Waits until the request has reached the server, so that cancel meets a running answer and not
  // a job still preparing its pictures.
  await expect.poll(() => google.asked).toHaveLength(1);
  expect((await maker.make(asked)).message).toBe('A thumbnail is already being made.');
  maker.cancel();
  expect(await making).toMatchObject({ status: 'canceled', outputPath: asked.outputPath });

  // The name promises a picture but the content is text, so this one passes a check of the ending
  // and fails only when it is read.
  const noPicture = join(folder, 'Note.png');
  await writeFile(noPicture, 'words');
  const problems: [Partial<ThumbnailRequest>, string][] = [
    [{ shotPaths: ['/a.txt'] }, 'No screenshots.'],
    [{ srtText: ' ' }, 'No transcript.'],
    [{ shotPaths: [noPicture] }, `Could not read the picture ${noPicture}.`],
  ];
  for (const [changes, message] of problems) {
    expect(await maker.make({ ...asked, ...changes })).toMatchObject({ status: 'failed', message });
  }
  // Neither the cancelled job nor the refused ones may leave a partial or empty thumbnail behind.
  expect((await readdir(folder)).filter((name) => name.startsWith('Movie'))).toEqual([]);
});
