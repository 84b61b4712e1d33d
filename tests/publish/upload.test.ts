/*
 * Publishes a random video of 20 MiB to a local server that plays Google, and breaks the line, the
 * answers or the sign-in on the way. Tests steer this with two hooks: google.fault sees a request
 * first and returns a true value once it has dealt with it itself, and duringWait runs in place of
 * the pause between two tries. The beforeEach hook signs in and makes account, publisher and job
 * afresh. publish() then fills progress, the publisher's pauses fill waits, and arrived() gives
 * the checksums of what the server got. Calling start() again plays the next run of the program on
 * the same folder.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Sealer } from '#main/secrets/sealer';
import { YouTubeAccount } from '#main/youtube/account';
import { KeptUpload } from '#main/youtube/keptUpload';
import { Publisher } from '#main/youtube/publisher';
import type { PublishJob, PublishProgress } from '#shared/types/youtube';
import { clip } from '../support/clips';
import { aPublishJob } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { StandInGoogle } from '../support/google';
import { aKeyring, sealerOf } from '../support/keyring';

/**
 * Random bytes do not repeat, so a piece that is lost, doubled or misplaced changes the checksum.
 * The size makes the upload take several pieces, on which the tests that fail a later piece rely.
 */
const VIDEO = randomBytes(20 * 1024 ** 2);
const VIDEO_SUM = createHash('sha256').update(VIDEO).digest('hex');

let google: StandInGoogle;
let folder: string;
let job: PublishJob;
let sealer: Sealer;
let account: YouTubeAccount;
let publisher: Publisher;
let progress: PublishProgress[];
/** How long the program meant to wait, each time. */
let waits: number[];
/**
 * Looked up anew at each wait, so a test can swap it after the publisher has been made.
 */
let duringWait: () => void;

beforeEach(async () => {
  google = await new StandInGoogle().start();
  vi.stubEnv('VELLOC_GOOGLE', google.address);
  folder = await mkdtemp(join(tmpdir(), 'velloc-upload-'));
  sealer = sealerOf(aKeyring());
  // The sign-in address is fetched rather than shown in a browser, so signing in needs nobody at
  // the screen.
  account = new YouTubeAccount(folder, sealer, async (url) => void fetch(url));
  await account.saveClient({ clientId: 'the-client', clientSecret: 'the-secret' });
  await account.signIn();
  google.asked.length = 0;
  waits = [];
  progress = [];
  duringWait = () => {};
  publisher = start();
  const videoPath = join(folder, 'Movie.mp4');
  await writeFile(videoPath, VIDEO);
  job = aPublishJob(videoPath);
});

afterEach(async () => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await google[Symbol.asyncDispose]();
  await rm(folder, { recursive: true });
});

/** As each start of the program does. */
const start = () =>
  new Publisher(account, new KeptUpload(folder, sealer), async (sec, signal) => {
    // No time passes here. Fractions are cut off so that the lists below hold whole seconds. The
    // signal is checked after the hook, so a cancel or interrupt made in the hook ends this very
    // wait.
    waits.push(Math.floor(sec));
    duringWait();
    signal.throwIfAborted();
  });
const publish = () => publisher.publish(job, (one) => progress.push(one));
/**
 * A hash of node:crypto can be digested only once, so a test asks for this once, when the upload
 * is over.
 */
const arrived = () => google.videos.map(({ sum }) => sum.digest('hex'));
const isPiece = (range: string | undefined) => /^bytes \d/.test(range ?? '');

test('an upload goes on where it was after every kind of failure', async () => {
  let piece = 0;
  let lineIsDown = 0;
  google.fault = (request, response) => {
    const { headers, socket } = request;
    if (lineIsDown > 0) {
      lineIsDown -= 1;
      socket.destroy();
      return true;
    }
    if (!isPiece(headers['content-range'])) return false;
    piece += 1;
    if (piece === 2) {
      // The question how far it is fails as well, as long as the line is down.
      lineIsDown = 3;
      let got = 0;
      // The server goes on with the same request, so the first 3 MiB or so of the piece can reach
      // it before the line is cut.
      request.on('data', (bytes) => {
        got += bytes.length;
        if (got > 3 * 1024 ** 2) socket.destroy();
      });
    } else if (piece === 3) {
      // Reads the body away, so that the client can finish sending and take the answer.
      request.resume();
      response.writeHead(503).end();
      return true;
    } else if (piece === 4) google.accessToken = 'access-2';
    // Left to the server: the fourth piece, too, which comes just after the access token was
    // changed.
    return false;
  };
  expect(await publish()).toEqual({
    status: 'done',
    videoId: 'video-1',
    notes: [],
    studioUrl: 'https://studio.youtube.com/video/video-1/edit',
  });
  expect(arrived()).toEqual([VIDEO_SUM]);
  // The cut piece costs the wait of 1 and the three dead requests those of 2, 4 and 8. Then the
  // line is back and the count starts over: 1 for the 503, 2 for the changed token.
  expect(waits).toEqual([1, 2, 4, 8, 1, 2]);
  const sent = progress.map(({ sentBytes }) => sentBytes);
  // The count of sent bytes may stand still but must not go back, even when a piece is sent again.
  expect(sent).toEqual(sent.toSorted((a, b) => a - b));
  expect(progress.at(-1)).toMatchObject({ phase: 'thumbnail', fraction: 1, sentBytes: VIDEO.length });
});

test('a finished upload whose answer was lost is not sent again', async () => {
  let isLost = false;
  google.fault = ({ headers, socket }, response) => {
    // The last piece ends at byte 20971519, one less than the length. isLost lets this happen just
    // once, so the question that follows gets its answer.
    if (isLost || !headers['content-range']?.includes(`-${VIDEO.length - 1}/`)) return false;
    isLost = true;
    // The server takes the whole piece and fails only when it begins to answer. Returning the
    // response keeps a chained end() working.
    response.writeHead = () => {
      socket.destroy();
      return response;
    };
    return false;
  };
  expect(await publish()).toMatchObject({ status: 'done', videoId: 'video-1' });
  expect([arrived(), isLost]).toEqual([[VIDEO_SUM], true]);
});

test('given up after nine failures or by the user, the same upload goes on when it is asked for again', async () => {
  let pieces = 0;
  google.fault = ({ headers, socket }) => {
    if (isPiece(headers['content-range'])) pieces += 1;
    // The first piece gets through. From the second on each request dies, questions included, as
    // the count no longer falls. destroy() returns the socket, which makes the result true.
    return pieces > 1 && Boolean(socket.destroy());
  };
  const lost = 'The upload kept failing (599). Check the connection and publish again.';
  expect(await publish()).toEqual({
    status: 'failed',
    videoId: null,
    studioUrl: null,
    notes: [],
    message: lost,
  });
  // Eight waits lie between nine failures. They double up to 64 and stay there; the ninth failure
  // ends the upload without another wait.
  expect(waits).toEqual([1, 2, 4, 8, 16, 32, 64, 64]);

  // The line is still down, so the first wait of this run comes at once and cancels it.
  duringWait = () => publisher.cancel();
  expect((await publish()).status).toBe('canceled');
  google.fault = () => false;
  // Still the first video: a session begun anew would be video-2, as in the test of the forgotten
  // upload.
  expect(await publish()).toMatchObject({ status: 'done', videoId: 'video-1' });
  expect(arrived()).toEqual([VIDEO_SUM]);
});

test('a sign-in that was removed meanwhile is told at once, and costs nothing of the upload', async () => {
  // Worked out before the clock is replaced. Inside the hook, each piece would read the replaced
  // clock and move it on by another hour.
  const anHourLaterMs = Date.now() + 3_600_000;
  google.fault = ({ url, headers }, response) => {
    // Once a piece is on its way the access token is out of date, so a new one has to be asked
    // for, and that is refused.
    if (isPiece(headers['content-range'])) vi.spyOn(Date, 'now').mockReturnValue(anHourLaterMs);
    return url === '/token' && Boolean(response.writeHead(400).end('{"error":"invalid_grant"}'));
  };
  const message = 'The YouTube sign-in has expired or was removed. Sign in again in Settings.';
  expect(await publish()).toMatchObject({ status: 'failed', message });
  // A refused sign-in is not tried again, as waiting can not bring it back.
  expect(waits).toEqual([]);
  google.fault = () => false;
  await account.signIn();
  expect(await publish()).toMatchObject({ status: 'done', videoId: 'video-1' });
  expect(arrived()).toEqual([VIDEO_SUM]);
});

test('an upload that never gets further is given up after a while', async () => {
  google.fault = (request, response) => {
    if (!isPiece(request.headers['content-range'])) return false;
    // The piece is thrown away, and a 308 without a Range header says that nothing has arrived.
    // Each request is answered, yet the upload gets no further, so the waits keep growing as if
    // the line were down.
    request.resume();
    return Boolean(response.writeHead(308).end());
  };
  const message = 'The upload kept failing (308). Check the connection and publish again.';
  expect(await publish()).toMatchObject({ status: 'failed', message });
  expect(waits).toEqual([1, 2, 4, 8, 16, 32, 64, 64]);
});

test('what a run of the program leaves undone is offered to the next, and goes on where it was', async () => {
  duringWait = () => publisher.interrupt();
  // Cuts pieces that begin after byte 0, so the first one arrives and there is something to go on
  // from.
  google.fault = ({ headers, socket }) =>
    /^bytes [1-9]/.test(headers['content-range'] ?? '') && Boolean(socket.destroy());
  expect(await publish()).toMatchObject({ status: 'canceled', videoId: null });
  // The address of the session must not stand in the file as plain text.
  expect(await readFile(join(folder, 'youtube-upload.json'), 'utf8')).not.toContain('/session/');

  duringWait = () => {};
  google.fault = () => false;
  publisher = start();
  // A new object each time, so the offer comes from the folder and not from memory.
  const offered = () => new KeptUpload(folder, sealer).offered();
  // Not to another copy of the program while this one runs.
  expect(await offered()).toBeNull();
  await rm(join(folder, 'youtube-upload.alive'));
  expect(await offered()).toEqual(job);
  expect(await publish()).toMatchObject({ status: 'done', videoId: 'video-1' });
  // The file is there again after the second run; without force, rm would fail if it were not.
  // With it gone, null means that nothing is left to offer, not that another copy is running.
  await rm(join(folder, 'youtube-upload.alive'));
  expect([arrived(), await offered()]).toEqual([[VIDEO_SUM], null]);
});

test('one that is cut off once the video is up goes on with the rest', async () => {
  const captionsPath = join(folder, 'Movie.en_US.srt');
  await writeFile(captionsPath, '1\r\n00:00:01,000 --> 00:00:02,000\r\nHallo\r\n');
  Object.assign(job, { captionsPath, captionsLanguage: 'de', thumbnailPath: await clip('png') });
  // An empty list keeps the publisher waiting for the video to be processed, and that wait is
  // where it is interrupted.
  google.fault = ({ url }, response) =>
    Boolean(url?.startsWith('/youtube/v3/videos') && response.end('{"items":[]}'));
  duringWait = () => publisher.interrupt();
  expect(await publish()).toMatchObject({ status: 'canceled', videoId: 'video-1' });
  google.fault = () => false;
  publisher = start();
  expect(await publish()).toMatchObject({ status: 'done', videoId: 'video-1', notes: [] });
  // The second run must add to the video that is up and not send another.
  expect(google.videos).toHaveLength(1);
  expect(google.videos[0]?.captions.has('de')).toBe(true);
  expect(google.videos[0]?.thumbnail).toBeDefined();
});

test('an upload that Google has forgotten begins anew, and one it refuses says why', async () => {
  // Only the first session is gone, so the publisher has to open a second, whose video is video-2.
  google.fault = ({ url }, response) => url === '/session/0' && Boolean(response.writeHead(410).end());
  expect(await publish()).toMatchObject({ status: 'done', videoId: 'video-2' });

  google.fault = (request, response) => {
    request.resume();
    response.writeHead(403).end('{"error":{"message":"Too many.","errors":[{"reason":"quotaExceeded"}]}}');
    return true;
  };
  const { status, message } = await publish();
  expect([status, message]).toEqual(['failed', 'Starting the upload: 403 quotaExceeded: Too many.']);
});

test('captions and a thumbnail that YouTube takes follow the video', async () => {
  const [captionsPath, thumbnailPath] = [join(folder, 'Movie.en_US.srt'), join(folder, 'Big.webp')];
  await writeFile(captionsPath, '1\r\n00:00:01,000 --> 00:00:02,000\r\nHello\r\n');
  await runFfmpeg(['-f', 'lavfi', '-i', 'testsrc2=s=2400x1350', '-frames:v', '1', thumbnailPath]);
  Object.assign(job, { captionsPath, thumbnailPath });
  expect(await publish()).toMatchObject({ status: 'done', notes: [] });
  const [video] = google.videos;
  expect([...(video?.captions ?? [])]).toEqual([['en', await readFile(captionsPath, 'utf8')]]);
  // Without a thumbnail the empty buffer makes the comparison below fail with a readable
  // difference. ffd8 is how a JPEG begins: the large WebP has to be converted and stay under 2
  // MiB.
  const sent = video?.thumbnail ?? Buffer.alloc(0);
  expect([sent.subarray(0, 2).toString('hex'), sent.length < 2 * 1024 ** 2]).toEqual(['ffd8', true]);
  expect(new Set(progress.map(({ phase }) => phase))).toEqual(
    new Set(['video', 'captions', 'processing', 'thumbnail']),
  );
});

test('what fails after the upload is a note, and a cancel then still names the video', async () => {
  Object.assign(job, { captionsPath: join(folder, 'gone.srt'), thumbnailPath: job.videoPath });
  google.fault = ({ url }, response) =>
    Boolean(url?.startsWith('/youtube/v3/videos') && response.writeHead(500).end());
  // The message about the captions goes on with a path that differs in each run, so only its
  // beginning is matched. An empty answer of 500 reads "no details".
  expect(await publish()).toMatchObject({
    status: 'done',
    videoId: 'video-1',
    notes: [/^Captions were not added: ENOENT/, 'The thumbnail was not set: 500 no details'].map((note) =>
      expect.stringMatching(note),
    ),
  });

  google.fault = ({ url }, response) => {
    if (url?.startsWith('/youtube/v3/videos')) response.end('{"items":[]}');
    // True only where the line above has answered; other requests go on to the server.
    return response.writableEnded;
  };
  duringWait = () => publisher.cancel();
  Object.assign(job, { captionsPath: null });
  // Not awaited, so that the next call meets a running publish. That call fails by itself and
  // leaves the first one going.
  const second = publish();
  expect(await publish()).toMatchObject({ status: 'failed', message: 'A publish is already running.' });
  expect(await second).toMatchObject({
    status: 'canceled',
    videoId: 'video-2',
    notes: ['Cancelled after the upload: the video is on YouTube (private); finish it in Studio.'],
  });
});
