import { readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { fillGrade } from '#shared/grade/cleanGrade';
import { defaultChromaKey } from '#shared/types/key';
import { defaultTransform, type Project } from '#shared/types/project';
import { clip } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumberOnScreen } from '../support/frameNumber';
import { startProgram } from '../support/program';

const FPS = 30;
const SIZE = { width: 320, height: 180 };
const TALL = { width: 360, height: 640 };

test('a film that the player cannot read shows, where the playhead rests, what an export has there', async () => {
  // The signal for the waiting script. It must not exist when the test starts, or the script would
  // wait for nothing.
  const mayCopy = join(tmpdir(), 'copies may be made');
  const ffmpeg = join(tmpdir(), 'ffmpeg that waits');
  // "$*" joins the arguments into one text to search for the encoder's name, while "$@" in the
  // last line of the script hands them on unchanged. Calls without libx264, such as the rendering
  // of a PNG, go through at once.
  const wait = `case "$*" in *libx264*) until [ -e "${mayCopy}" ]; do sleep 0.1; done;; esac`;
  await writeFile(ffmpeg, ['#!/bin/sh', wait, 'exec ffmpeg "$@"', ''].join('\n'), { mode: 0o755 });
  await using program = await startProgram({ VELLOC_FFMPEG: ffmpeg });
  const { page } = program;

  const moved = aClip({ assetId: 'film', trackId: 'v2', sourceOutSec: 4, speed: 2 });
  moved.transform = { ...defaultTransform(), rotationDeg: 30 };
  // Changes size, place, opacity and speed together, so a slip in any of them shows in the
  // comparison.
  moved.events = [anEvent(0, 0.1, { scale: 0.7, x: 25, y: -75, opacity: 0.6, speed: 3 })];
  // Yellow is keyed out, so the photo below shows through where the film has that colour.
  const key = { ...defaultChromaKey(), enabled: true, color: '#ffff00' };
  const keyed = aClip({ assetId: 'film', trackId: 'v2', timelineStartSec: 2, sourceOutSec: 4, key });
  const project = aProject([moved, keyed, aClip({ assetId: 'photo' })]);
  Object.assign(project.canvas, { width: 270, height: 480 });
  project.assets = [
    anAsset({ id: 'film', path: await clip('hevc'), durationSec: 4, ...SIZE }),
    anAsset({ id: 'photo', path: await clip('png', { firstFrame: 77 }), kind: 'image', ...SIZE }),
  ];
  const film = project.tracks.find(({ id }) => id === 'v2');

  /** How far the preview is from the export, from 0 to 255. */
  const distanceAt = async (frame: number) => {
    // The bytes are spread into a plain array, because a typed array does not come back from the
    // page as one.
    const ask = `velloc.renderFrame(${JSON.stringify(project)}, ${frame}, []).then((png) => [...png])`;
    const exported = await pixels(new Uint8Array((await page.evaluate(ask)) as number[]));
    // The export is rendered once. What is handed back takes just a new screenshot, so a poll can
    // repeat it until the preview has caught up.
    return async () => {
      const shown = await pixels(await (await page.$('.preview-frame'))?.screenshot());
      return shown.reduce((sum, value, at) => sum + Math.abs(value - (exported[at] ?? 0)), 0) / shown.length;
    };
  };
  const open = (opened: Project) => page.evaluate((one) => vellocDebug.store.loadProject(one, null), opened);
  for (const grade of [{}, { exposure: 0.5 }, { exposure: -1, vibrance: 50 }]) {
    // The grade belongs to the track, so both clips on it get it. The page has its own copy of the
    // project, which is why it is opened again after each change.
    if (film) film.grade = fillGrade(grade);
    await open(project);
    // Frame 14 falls in the moved clip; 75 and 179 fall in the keyed one, which starts at 2 s.
    for (const frame of [14, 75, 179]) {
      await page.evaluate((sec) => vellocDebug.store.setPlayhead(sec), frame / FPS);
      await expect.poll(await distanceAt(frame)).toBeLessThan(5);
    }
  }

  // The player of this one shows its start, and fails on the way to a later moment.
  const damaged = join(program.folder, 'damaged.mp4');
  const content = await readFile(await clip('h264', { seconds: 20, ...TALL }));
  const middle = content.length >> 1;
  // Overwrites a million bytes around the middle and leaves the length as it was, so the start of
  // the film can still be read. The film has to be longer than that.
  await writeFile(damaged, content.fill(0x55, middle - 5e5, middle + 5e5));
  const late = aProject([aClip({ id: 'late', assetId: 'damaged', sourceInSec: 9, sourceOutSec: 20 })]);
  late.assets = [anAsset({ id: 'damaged', path: damaged, durationSec: 20, ...TALL })];
  await open(late);
  await page.waitForFunction('document.querySelector(".preview-layer video")?.error');
  await page.evaluate(() => vellocDebug.store.setPlayhead(9));
  // The clip starts at 9 s of its film and the playhead stands 9 s into it, which makes 18 s, or
  // frame 540.
  await expect.poll(() => frameNumberOnScreen(page, '.preview-frame')).toBe(18 * FPS);

  await open(project);
  await page.evaluate((sec) => vellocDebug.store.setPlayhead(sec), 179 / FPS);
  // Lets the waiting FFmpeg calls go on. The wait below ends when the player has a picture size,
  // thus can read what it was given.
  await writeFile(mayCopy, '');
  await page.waitForFunction('document.querySelector(".preview-layer video")?.videoWidth > 0');
  await expect.poll(await distanceAt(179)).toBeLessThan(5);
  expect(program.errors).toEqual([]);
});

function pixels(picture: Uint8Array | undefined): Promise<Uint8Array> {
  // Averaging down to 54 x 96 evens out the fine differences between the browser's scaling and
  // FFmpeg's. Both pictures so come to the same number of bytes.
  const small = ['-vf', 'scale=54:96:flags=area', '-f', 'rawvideo', '-pix_fmt', 'rgb24', 'pipe:1'];
  return runFfmpeg(['-i', 'pipe:0', ...small], picture);
}
