/*
 * Checks what probeMedia tells of real clips and what it refuses, and two helpers that read the
 * shown size and the frame rate from a stream's fields. Clips are made or copied into one folder
 * that the tests share, so each test keeps to file names of its own. Several cases change a file
 * during or between probes, because the answer has to follow the file and not its name.
 */
import { execFileSync } from 'node:child_process';
import { appendFileSync, utimesSync } from 'node:fs';
import { copyFile, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { displaySize, parseFrameRate } from '#main/ffmpeg/streams';
import { probeMedia } from '#main/media/probe';
import { frameFrom } from '#shared/project/frameSpan';
import type { MediaProbe } from '#shared/types/media';
import { clip } from '../support/clips';
import { runFfmpeg } from '../support/ffmpeg';
import type { ClipKind } from '../support/recipes';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(folder, { recursive: true }));

/**
 * What the clips have in common; the rows below override only what differs.
 */
const MOVIE: Partial<MediaProbe> = {
  kind: 'video',
  width: 320,
  height: 180,
  fps: 30,
  hasVideo: true,
  hasAudio: true,
};
const SOUND: Partial<MediaProbe> = {
  kind: 'audio',
  width: null,
  height: null,
  fps: null,
  hasVideo: false,
  hasAudio: true,
};
const STILL: Partial<MediaProbe> = { ...MOVIE, kind: 'image', fps: null, hasAudio: false };

// 'phone' and 'turnedJpeg' expect the upright size, 180 by 320, as they are shown turned.
// 'mp3WithCover' counts as sound without a picture, although a cover is in the file.
test.concurrent.each<[ClipKind, Partial<MediaProbe>]>([
  ['h264', MOVIE],
  ['phone', { ...MOVIE, width: 180, height: 320 }],
  ['prores', MOVIE],
  ['avi', MOVIE],
  ['transportStream', MOVIE],
  ['vp9', MOVIE],
  ['liveWebm', MOVIE],
  ['m4a', SOUND],
  ['aiff', SOUND],
  ['mp3WithCover', SOUND],
  ['png', STILL],
  ['jpeg', STILL],
  ['turnedJpeg', { ...STILL, width: 180, height: 320 }],
])('a %s file is read as what the user sees and hears', async (kind, expected) => {
  const path = await clip(kind);
  const { durationSec, ...probe } = await probeMedia(path);
  // The length is taken out first, as containers round it differently. The rest has to match
  // exactly, so a new field in the answer must be added to the expected values as well.
  expect(probe).toEqual({ path, ...expected });
  // A picture has no length of its own and is given 5 seconds; the other clips last 4.
  expect(Math.abs(durationSec - (expected.kind === 'image' ? 5 : 4))).toBeLessThan(0.1);
});

test('a recording that goes on is read, also from a disk whose clock is a little ahead', async () => {
  const path = join(folder, 'goes on.mp4');
  await copyFile(await clip('h264'), path);
  // Every 10 ms the file grows by four bytes and gets a time 50 ms ahead of now. A probe that
  // waited for the file to rest, or took a time in the future for an error, would fail here.
  const goesOn = setInterval(() => {
    appendFileSync(path, 'more');
    const sec = Date.now() / 1000 + 0.05;
    utimesSync(path, sec, sec);
  }, 10);
  // Stopped also when the probe fails, or the timer would go on writing into a folder that is
  // being removed.
  const { durationSec } = await probeMedia(path).finally(() => clearInterval(goesOn));
  expect(durationSec).toBeCloseTo(4, 1);
}, 10_000);

test('an edit has as many frames as its film', async () => {
  const path = join(folder, 'hundred.mp4');
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=red:s=64x64:r=30', '-frames:v', '100', path]);
  const { durationSec } = await probeMedia(path);
  // 100 frames at 30 a second last 3.3333 seconds. Cut to 3.33 that would be 99.9 frames, so the
  // length must keep enough digits for the hundredth one.
  expect(frameFrom(durationSec, 30)).toBe(100);
});

test.each(['mp4', 'mkv'])(
  'a film in an %s file ends with its pictures and sound, not with its subtitles',
  async (ending) => {
    const subtitles = join(folder, 'subtitles.srt');
    // The subtitle stays until 2:00, while the film ends after 4 seconds: the length of the
    // longest stream would be 120. MP4 needs subtitles as mov_text, Matroska takes them as SRT.
    await writeFile(subtitles, '1\n00:00:01,000 --> 00:02:00,000\nHello\n');
    const path = join(folder, `subtitled.${ending}`);
    const codec = ending === 'mp4' ? 'mov_text' : 'srt';
    await runFfmpeg(['-i', await clip('h264'), '-i', subtitles, '-c', 'copy', '-c:s', codec, path]);
    expect(Math.abs((await probeMedia(path)).durationSec - 4)).toBeLessThan(0.05);
  },
);

test('a picture is known by its ending, whatever the case', async () => {
  const path = join(folder, 'PHOTO.PNG');
  await copyFile(await clip('png'), path);
  expect(await probeMedia(path)).toMatchObject({ kind: 'image', durationSec: 5, fps: null });
});

test('a file that has changed is looked into again', async () => {
  const path = join(folder, 'take.mp4');
  await copyFile(await clip('h264'), path);
  expect(await probeMedia(path)).toMatchObject({ width: 320 });
  // The path stays the same, so an answer remembered by path alone would still say 320. After the
  // removal below, a remembered answer must not be given either.
  await copyFile(await clip('phone'), path);
  expect(await probeMedia(path)).toMatchObject({ width: 180 });
  await rm(path);
  await expect(probeMedia(path)).rejects.toThrow('There is no file');
});

// In addresses %20 means a space and ? begins a query, and in names of picture series FFmpeg reads
// %20d as a number. Here they are plain letters of one file's name.
test.each(['red%20dress.png', 'red%20dress.jpg', 'red%20dress.tga', 'red?.tga', 'red or blue? | 20%20d.png'])(
  '%j is one picture',
  async (name) => {
    const path = join(folder, name);
    // FFmpeg knows Targa pictures by their ending, and the others by their content.
    const kind = name.endsWith('tga') ? 'targa' : 'png';
    // FFmpeg writes to a pipe and Node makes the file, as FFmpeg would read the % in an output
    // name as a pattern, too.
    await writeFile(
      path,
      await runFfmpeg(['-i', await clip('png'), '-c:v', kind, '-f', 'image2pipe', 'pipe:1']),
    );
    expect(await probeMedia(path)).toMatchObject({ kind: 'image', hasVideo: true });
  },
);

test('what is no media file is refused, and none of it reaches FFmpeg as an option or an address', async () => {
  const movie = await clip('transportStream');
  // Gives the playlist and the list below a real film to lead to. If either were followed, the
  // probe would succeed and the test fail.
  await symlink(movie, join(folder, 'part.ts'));
  const write = async (name: string, text: string) => {
    await writeFile(join(folder, name), text);
    return join(folder, name);
  };
  const notes = await write('notes.mp4', 'No film at all.');
  const playlist = await write(
    'playlist.mp4',
    `#EXTM3U\n#EXT-X-TARGETDURATION:4\n#EXTINF:4,\n${join(folder, 'part.ts')}\n#EXT-X-ENDLIST\n`,
  );
  const list = await write('list.mp4', 'ffconcat version 1.0\nfile part.ts\n');

  // FFprobe would make a film of it.
  const long = await write('Movie-yt.txt', 'Robots, painted by hand.\n'.repeat(60));
  for (const path of [notes, long, playlist, list]) {
    await expect(probeMedia(path)).rejects.toThrow('Texts are no media files.');
  }
  const captions = await write('talk.vtt', 'WEBVTT\n\n00:00.200 --> 00:02.000\nHello\n');
  await expect(probeMedia(captions)).rejects.toThrow('Captions are read from .srt files');
  // An option, an address, a bare name that is not in the working folder and a missing file are
  // all treated as paths, and the message repeats them unchanged.
  for (const path of ['-version', 'https://localhost/film.mp4', basename(movie), `${movie}.gone`]) {
    await expect(probeMedia(path)).rejects.toThrow(`There is no file ${path}.`);
  }
  await expect(probeMedia(folder)).rejects.toThrow('Of a folder, import the files that are in it.');
});

test.skipIf(process.platform === 'win32')(
  'a pipe into which nobody writes is refused at once',
  async () => {
    const path = join(folder, 'pipe.mp4');
    // Opening a pipe for reading waits until somebody writes into it, so it has to be recognised
    // before it is opened.
    execFileSync('mkfifo', [path]);
    await expect(probeMedia(path)).rejects.toThrow('is not a file');
  },
  10_000,
);

test('the shown size follows the shape of the pixels and the turn', () => {
  // Pixels of 4:3 widen 1440 to 1440 * 4 / 3 = 1920. A turn by 90 or 270 degrees swaps the sides,
  // one by 180 does not, and the turn is found behind an entry without one. A missing width stays
  // undefined, which `join` writes as nothing.
  const sizes = [
    { width: 1440, height: 1080, sample_aspect_ratio: '4:3' },
    { width: 1280, height: 720, sample_aspect_ratio: '1:1' },
    { width: 1920, height: 1080, side_data_list: [{}, { rotation: -90 }] },
    { width: 1920, height: 1080, tags: { rotate: '180' } },
    { width: 1920, height: 1080, tags: { rotate: '270' } },
    { height: 1080 },
  ].map((stream) => Object.values(displaySize(stream)).join(' x '));
  expect(sizes).toEqual([
    '1920 x 1080',
    '1280 x 720',
    '1080 x 1920',
    '1920 x 1080',
    '1080 x 1920',
    ' x 1080',
  ]);
});

test('a frame rate is a fraction, or unknown', () => {
  // 30000/1001 is 29.97003 and is rounded to 29.97. A division by zero and a number without a
  // slash both give null, like a missing value.
  expect(['30000/1001', '25/1', '0/0', '25', undefined].map(parseFrameRate)).toEqual([
    29.97,
    25,
    null,
    null,
    null,
  ]);
});
