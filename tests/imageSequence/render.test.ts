/*
 * Runs the real rendering of picture sequences on small folders of generated pictures and looks at
 * the films and at what is left in the folder. Each test has a folder of its own under one
 * temporary root, so names and leftovers can not mix. Colours are read back by decoding a single
 * pixel of each frame. The progress callback also serves to act in the middle of a run, to cancel
 * it or to put a file in its way.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { cancelSequence, renderSequence } from '#main/imageSequence/renderSequence';
import { probeMedia } from '#main/media/probe';
import { runFfmpeg } from '../support/ffmpeg';
import { notePhotoTurn } from '../support/turned';

let root: string;
beforeAll(async () => {
  root = await mkdtemp(join(tmpdir(), 'velloc-test-'));
});
afterAll(() => rm(root, { recursive: true }));

async function pictures(folderName: string, made: Readonly<Record<string, string>>): Promise<string> {
  const folder = join(root, folderName);
  await mkdir(folder);
  for (const [name, source] of Object.entries(made)) {
    // With -update 1 ffmpeg takes the name literally, so f%03d.png becomes a file of just that
    // name and not a pattern. Running inside the folder keeps the folder's own odd name out of the
    // argument.
    await runFfmpeg(
      ['-f', 'lavfi', '-i', source, '-frames:v', '1', '-update', '1', `file:./${name}`],
      undefined,
      folder,
    );
  }
  return folder;
}

/** The colour of each frame in its middle, or in another place. */
async function framesOf(path: string, place = ''): Promise<string[]> {
  // Without a place, crop takes the pixel in the middle; ":16:3" takes the one at x 16, y 3. One
  // pixel as rgb24 is 3 bytes, so the length divided by 3 is the number of frames.
  const filters = `scale=in_color_matrix=bt709:flags=accurate_rnd+full_chroma_int,format=rgb24,crop=1:1${place}`;
  const bytes = await runFfmpeg(['-i', path, '-vf', filters, '-f', 'rawvideo', '-']);
  return Array.from({ length: bytes.length / 3 }, (_frame, at) =>
    [...bytes.subarray(3 * at, 3 * at + 3)].join(' '),
  );
}

// The names hold a quote, a percent code and a pattern, each of which could be misread on the way
// to ffmpeg. The sizes are odd, and one picture is grey, one half transparent.
test('each picture is one frame in its own colours, whatever its size, kind and name', async () => {
  const folder = await pictures("it's 50%20done", {
    'f1.png': 'color=0xc8c828:s=33x40',
    'f2.png': 'color=0x283cc8:s=33x40',
    'f3.png': 'color=0xc83c28:s=33x40,format=gray',
    'f%03d.png': 'color=0x283cc8:s=33x40',
    'f10.png': 'color=0xc83c28:s=80x60',
    'f9.png': 'color=0xffffff@0.5:s=33x40,format=rgba',
  });
  const seen: number[] = [];
  const made = await renderSequence({ folder, fps: 120, name: 'walk' }, ({ frame }) => seen.push(frame));
  expect(made).toEqual({ ok: true, path: join(folder, 'walk.mp4'), frames: 6 });
  const near = (rgb: string, wanted: string) =>
    rgb.split(' ').every((part, at) => Math.abs(Number(part) - Number(wanted.split(' ')[at])) <= 3);
  const frames = await framesOf(join(folder, 'walk.mp4'));
  // In playing order: f1, f2, f3, f9, f10 and last f%03d. White at half opacity over black gives
  // the 128 of f9.
  const wanted = ['200 200 40', '40 60 200', '102 102 102', '128 128 128', '200 60 40', '40 60 200'];
  // A colour within 3 levels is replaced by the wanted one, so only real differences show up, with
  // their measured values.
  expect(frames.map((rgb, at) => (near(rgb, wanted[at] ?? '') ? wanted[at] : rgb))).toEqual(wanted);
  // A picture of another shape keeps it: this wide one leaves room above.
  const isBlack = (rgb: string) => rgb.split(' ').every((part) => Number(part) < 10);
  // The fifth frame is f10. Its 80x60 at a width of about 33 is only about 25 high, which leaves
  // some 7 black rows above it in a height of 40, and row 3 is one of them.
  expect((await framesOf(join(folder, 'walk.mp4'), ':16:3')).map(isBlack)).toEqual(
    [1, 2, 3, 4, 5, 6].map((number) => number === 5),
  );
  expect([seen[0], seen.at(-1)]).toEqual([0, 6]);

  // The ending that was typed is not doubled, and the film from before is kept: the new one gets
  // -1.
  const again = await renderSequence({ folder, fps: 24, name: 'walk.mp4' }, () => {});
  expect(again).toMatchObject({ ok: true, path: join(folder, 'walk-1.mp4') });
});

test('one at a time, and a cancelled one leaves nothing behind', async () => {
  const folder = await pictures('long', {
    'a1.png': 'color=red:s=3000x3000',
    'a2.png': 'color=red:s=3000x3000',
  });
  // Not awaited, so that the second call meets a run in progress. The large pictures give it some
  // work, and the first report of progress cancels it.
  const first = renderSequence({ folder, fps: 24, name: 'film' }, () => cancelSequence());
  expect(await renderSequence({ folder, fps: 24, name: 'film' }, () => {})).toEqual({
    ok: false,
    why: 'A sequence is already being made. Wait for it, or cancel it.',
  });
  expect(await first).toEqual({ ok: false, why: 'Cancelled.', cancelled: true });
  expect(await readdir(folder)).toEqual(['a1.png', 'a2.png']);
});

test('a file that took its name meanwhile stays', async () => {
  const folder = await pictures('taken', { 'a1.png': 'color=red:s=32x32' });
  const film = join(folder, 'film.mp4');
  // The name is free when the run starts and taken once progress is reported, so it has to be
  // checked again when the film is put in place.
  const made = await renderSequence({ folder, fps: 24, name: 'film' }, () => writeFileSync(film, 'mine'));
  expect(made).toMatchObject({ ok: true, path: join(folder, 'film-1.mp4') });
  expect(readFileSync(film, 'utf8')).toBe('mine');
  expect((await readdir(folder)).sort()).toEqual(['a1.png', 'film-1.mp4', 'film.mp4']);
});

test('a picture that cannot be read fails the video instead of missing from it', async () => {
  const folder = await pictures('damaged', { 'a1.png': 'color=red:s=64x64', 'a3.png': 'color=red:s=64x64' });
  // The damaged picture stands between two good ones, where a skipped frame would easily go
  // unnoticed.
  await writeFile(join(folder, 'a2.png'), 'no picture');
  const result = await renderSequence({ folder, fps: 24, name: 'film' }, () => {});
  expect(result).toEqual({ ok: false, why: 'a2.png cannot be read.' });
  expect(await readdir(folder)).toEqual(['a1.png', 'a2.png', 'a3.png']);
});

test('photos from a phone held upright make an upright video', async () => {
  const folder = await pictures('phone', { 'a1.jpg': 'color=red:s=64x32', 'a2.jpg': 'color=red:s=64x32' });
  // The stored pixels stay 64x32 and only the noted turn makes the photos upright, so 32x64 proves
  // that the turn was followed.
  for (const name of ['a1.jpg', 'a2.jpg']) await notePhotoTurn(join(folder, name));
  const path = join(folder, 'film.mp4');
  expect(await renderSequence({ folder, fps: 24, name: 'film' }, () => {})).toMatchObject({ ok: true, path });
  expect(await probeMedia(path)).toMatchObject({ width: 32, height: 64 });
});
