/*
 * Holds animated pictures against two clocks: the frame an export writes and the frame the preview
 * shows. Frames carry readable numbers, so both sides can be compared exactly, and for the plain
 * clips also with a number worked out from time. The first test runs each format through a cut, a
 * faster clip and a slowing one; the second rewrites a file in place while it is on screen. Both
 * use one running program, and each loads its own project into it.
 */
import { copyFile, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { renderFrame } from '#main/export/renderFrame';
import { probeMedia } from '#main/media/probe';
import { clip } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { newExportRunner } from '../support/exportRunner';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumberOnScreen, frameNumbers } from '../support/frameNumber';
import { type RunningProgram, startProgram } from '../support/program';

const SIZE = { width: 320, height: 180 };
const FPS = 30;
const FRAMES = 7;
const FRAME_SEC = 0.08;

let program: RunningProgram;
beforeAll(async () => {
  program = await startProgram();
});
afterAll(() => program.stop());

/**
 * Which frame is due after so many seconds of playing: 1.3 s is 16.25 frames, so frame 16. The
 * added hundredth keeps a time that rounding puts just short of a frame's start from falling back
 * to the frame before.
 */
const frameAfter = (sec: number) => Math.floor(sec / FRAME_SEC + 0.01);

test.each([
  ['a GIF that is called a PNG', 'written.gif', 'sticker.png', ['-loop', '0']],
  ['an animated PNG', 'written.apng', 'animated.png', ['-plays', '0']],
  [
    'an animated WebP',
    'written.webp',
    'sticker.webp',
    ['-c:v', 'libwebp_anim', '-lossless', '1', '-loop', '0'],
  ],
  ['a GIF that plays once', 'once.gif', 'once.gif', ['-loop', '-1']],
])('%s shows the same frames in the preview and in the export', async (what, written, called, loop) => {
  const source = await clip('h264', { ...SIZE, fps: 1 / FRAME_SEC });
  await runFfmpeg(['-i', source, '-frames:v', `${FRAMES}`, ...loop, join(program.folder, written)]);
  const path = join(program.folder, called);
  // FFmpeg picks the format by the file name, so the picture is written under its true extension
  // first. The copy then bears another one, and its content no longer fits its name.
  if (called !== written) await copyFile(join(program.folder, written), path);

  const project = aProject([
    aClip({ sourceOutSec: 1.3 }),
    // The same one split in the middle of a run, then faster, then ever slower.
    aClip({ timelineStartSec: 1.3, sourceInSec: 1.3, sourceOutSec: 3 }),
    aClip({ timelineStartSec: 3, sourceOutSec: 3, speed: 3 }),
    aClip({ timelineStartSec: 4, sourceOutSec: 2, events: [anEvent(0.2, 0.5, { speed: 0.5 })] }),
  ]);
  // With a canvas of the picture's own size nothing is scaled, and the numbers stay readable.
  Object.assign(project.canvas, SIZE);
  project.assets = [anAsset(await probeMedia(path))];
  const outputPath = join(program.folder, `${called} frames`);
  const settings = { outputPath, crf: 0, pngFrames: true } as const;
  const { message } = await newExportRunner().start(project, settings, () => {});
  expect(message).toBeUndefined();
  const exported = await frameNumbers(join(outputPath, 'frame_%06d.png'));

  const isOnce = what.endsWith('once');
  // A picture that plays once stays on its last frame, a looping one starts over. After 1.2 s
  // frame 15 is due: the first shows 6, the other 15 % 7 = 1.
  const wanted = (sec: number) => (isOnce ? Math.min(FRAMES - 1, frameAfter(sec)) : frameAfter(sec) % FRAMES);
  // Covers the first 4 s. The two clips up to 3 s show the source without a gap, so the cut must
  // leave no trace; after that time runs three times as fast. Frame 100 is a third of a second
  // into the fast clip, thus at 1 s of the picture: frame 12, shown as 5. The slowing clip has no
  // predicted numbers and is compared between preview and export alone.
  const evenly = Array.from({ length: 4 * FPS }, (_, frame) =>
    wanted(frame < 3 * FPS ? frame / FPS : (frame / FPS - 3) * 3),
  );
  expect(exported.slice(0, evenly.length)).toEqual(evenly);

  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  const shown = () => frameNumberOnScreen(program.page, '.preview-frame');
  // One moment from each clip: 0.57 s, 2 s, 3.17 s and 5.53 s.
  for (const frame of [17, 60, 95, 166]) {
    await program.page.evaluate(`vellocDebug.store.setPlayhead(${frame / FPS})`);
    // Until its file has been read, the browser plays it by its own clock.
    await program.page.waitForSelector(`canvas[data-frame="${exported[frame]}"]`);
    await expect.poll(shown).toBe(exported[frame]);
    // And it stays.
    expect(await shown()).toBe(exported[frame]);
  }
  // A single frame is rendered on another path than a whole export, and has to give the same
  // picture.
  expect(await frameNumbers(await renderFrame(project, 60, []))).toEqual([exported[60]]);
  expect(program.errors).toEqual([]);
});

test('one that is written anew, or becomes a still, shows as it is now', async () => {
  const path = join(program.folder, 'changing.gif');
  // firstFrame serves twice: as the number to be seen in the picture and as the file's time, in
  // seconds since 1970. Each rewrite so gets a new time as well as new content.
  const write = async (firstFrame: number, frames: number) => {
    const source = await clip('h264', { ...SIZE, firstFrame });
    await runFfmpeg(['-i', source, '-frames:v', `${frames}`, '-y', path]);
    // Long enough ago to be whole.
    await utimes(path, firstFrame, firstFrame);
  };
  await write(100, 5);
  const project = aProject([aClip({ sourceOutSec: 2 })]);
  Object.assign(project.canvas, SIZE);
  project.assets = [anAsset(await probeMedia(path))];
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  const shown = () => frameNumberOnScreen(program.page, '.preview-frame');
  await expect.poll(shown).toBe(100);
  // Goes from an animation to another, then to a still of one frame, and back to an animation.
  for (const [firstFrame, frames] of [
    [200, 5],
    [300, 1],
    [400, 5],
  ] as const) {
    await write(firstFrame, frames);
    // Stands for the user coming back to the window after changing the file elsewhere.
    await program.page.evaluate('dispatchEvent(new Event("focus"))');
    await expect.poll(shown).toBe(firstFrame);
  }
});
