/*
 * Checks which moments of a film a filmstrip shows, how large its frames are and when a finished
 * strip is used again. Most tests encode a film with key frames, pixel shape or start time chosen
 * for the case, call get with the path and a duration, and compare the result. The test pictures
 * carry their frame number, which `numbersOf` reads back from the images, so a frame that is off
 * by one is noticed.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Filmstrips, intervalFor } from '#main/media/filmstrip';
import { clip } from '../support/clips';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumbers } from '../support/frameNumber';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterEach(() => rm(folder, { recursive: true }));

async function numbersOf(frames: readonly string[]): Promise<(number | null | undefined)[]> {
  return Promise.all(frames.map(async (frame) => (await frameNumbers(await readFile(frame)))[0]));
}

// The rows fit a limit of 240 frames with steps of half a second, rounded up: 600 / 240 is 2.5,
// while 601 / 240 is just above it and becomes 3. Short files stay at 0.5.
test.each([
  [0, 0.5],
  [60, 0.5],
  [600, 2.5],
  [601, 3],
  [7200, 30],
])('a file of %d seconds gets a frame every %d seconds', (durationSec, intervalSec) => {
  expect(intervalFor(durationSec)).toBe(intervalSec);
});

test('each frame shows the moment it stands for, also where the picture starts a moment after the sound', async () => {
  const size = { seconds: 9, width: 640, height: 360 };
  const [film, whole] = [await clip('h264', size), await clip('vp9', size)];
  const late = join(folder, 'late.webm');
  const streams = ['-itsoffset', '0.01', '-i', whole, '-i', whole, '-map', '0:v', '-map', '1:a'];
  await runFfmpeg([...streams, '-c', 'copy', late]);
  // The duration passed in, 480, sets the interval of 2 seconds, though the film lasts 9. At 30
  // frames a second that is every 60th frame. With the picture 0.01 seconds late, frame 60 comes
  // at 2.01, so second 2 still shows 59.
  for (const [path, numbers] of [
    [film, [0, 60, 120, 180, 240]],
    [late, [0, 59, 119, 179, 239]],
  ] as const) {
    // The percent sign in the folder's name matters because ffmpeg treats one as a pattern in the
    // names of numbered images.
    const strip = await new Filmstrips(join(folder, 'my%20data')).get(path, 480);
    expect(strip).toMatchObject({ intervalSec: 2, width: 170, height: 96 });
    expect(await numbersOf(strip.frames)).toEqual(numbers);
  }
});

test('a long film is read by its key frames where these are close together', async () => {
  const path = join(folder, 'film.mp4');
  const source = await clip('h264', { seconds: 9, width: 640, height: 360 });
  const keyEvery = (frames: number) => ['-g', `${frames}`, '-x264-params', 'scenecut=0', '-an', '-y', path];
  await runFfmpeg(['-i', source, ...keyEvery(25)]);
  // With a key frame every 25 frames, each moment shows the last one before it: 50 for 60, 175 for
  // 180. With one every 50 frames, the exact frames are read instead.
  expect(await numbersOf((await new Filmstrips(folder).get(path, 480)).frames)).toEqual([
    0, 50, 100, 175, 225,
  ]);
  await runFfmpeg(['-i', source, ...keyEvery(50)]);
  expect(await numbersOf((await new Filmstrips(folder).get(path, 480)).frames)).toEqual([
    0, 60, 120, 180, 240,
  ]);
});

test('a film with large pictures is read by its key frames, one for each second', async () => {
  const path = await clip('h264', { seconds: 4, width: 2560, height: 1440, fps: 30000 / 1001 });
  const { intervalSec, frames } = await new Filmstrips(folder).get(path, 4);
  // By its length alone this film would get a frame every 0.5 seconds.
  expect([intervalSec, await numbersOf(frames)]).toEqual([1, [0, 30, 60, 90]]);
});

test('a film whose key frames lie close together only at its start is read as a whole', async () => {
  const path = join(folder, 'film.mp4');
  const source = await clip('h264', { seconds: 400, width: 64, height: 36, fps: 2, sound: 'none' });
  // Forces a key frame each second during the first minute. After that the limit of 1000 frames,
  // 500 seconds at 2 a second, lies beyond the end, so no more are due.
  const keys = ['-g', '1000', '-force_key_frames', 'expr:lt(t,60)*gte(t,n_forced)'];
  await runFfmpeg(['-i', source, ...keys, '-x264-params', 'scenecut=0', path]);
  const { intervalSec, frames } = await new Filmstrips(folder).get(path, 400);
  expect([intervalSec, frames.length]).toEqual([2, 200]);
});

test('frames of wide pixels are as wide as the film', async () => {
  const path = join(folder, 'wide.mp4');
  await runFfmpeg(['-f', 'lavfi', '-i', 'testsrc2=size=1440x1080:duration=1,setsar=4/3', path]);
  // 1440 pixels of 4:3 shape are as wide as 1920 square ones, so the frame is 16:9.
  expect(await new Filmstrips(folder).get(path, 1)).toMatchObject({ width: 170, height: 96 });
});

test('a strip is made once: for all who ask meanwhile, and for later runs', async () => {
  const path = await clip('h264');
  const strips = new Filmstrips(folder);
  // A duration of 4000 would call for a longer interval, but the strip begun first serves both, as
  // the very same object.
  const [first, second] = await Promise.all([strips.get(path, 4), strips.get(path, 4000)]);
  expect(second).toBe(first);
  expect(await new Filmstrips(folder).get(path, 4000)).toEqual(first);
});

test('frames left by a run that was cut off do not get into the strip', async () => {
  const path = await clip('h264');
  const { frames } = await new Filmstrips(folder).get(path, 4);
  const place = dirname(frames[0] ?? '');
  // Without strip.json the folder looks like one whose making was cut off. The stray image must
  // then not be counted as a frame.
  await rm(join(place, 'strip.json'));
  await mkdir(place, { recursive: true });
  await writeFile(join(place, 'f00099.jpg'), 'old');
  expect(await new Filmstrips(folder).get(path, 4)).toMatchObject({ frames });
});

test('a file without pictures is refused and leaves nothing behind', async () => {
  await expect(new Filmstrips(folder).get(await clip('wav'), 4)).rejects.toThrow(
    'ffmpeg could not read frames from',
  );
  expect(await readdir(folder)).toEqual([]);
});
