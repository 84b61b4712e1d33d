/*
 * Takes one numbered frame, has FFmpeg write it in several picture formats, and follows it through
 * probing, preview and export. Some files then get a misleading ending or none, so the kind has to
 * come from the content. The number 4321 must be readable on screen and in the exported frames,
 * which proves that the right picture came through. Both tests use the folder of one running
 * program.
 */
import { copyFile, mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { prepareStills } from '#main/export/prepareStills';
import { probeMedia } from '#main/media/probe';
import { buildExportPlan } from '#shared/export/exportPlan';
import { renderPicture } from '../export/render';
import { clip } from '../support/clips';
import { aClip, anAsset, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumberOnScreen, frameNumbers } from '../support/frameNumber';
import { type RunningProgram, startProgram } from '../support/program';
import { usualFiles } from '../support/usualFiles';

let program: RunningProgram;
beforeAll(async () => {
  program = await startProgram();
});
afterAll(() => program.stop());

const SIZE = { width: 320, height: 180 };

test.each([
  ['scan.tif', 'scan.tif'],
  ['drawing.tga', 'drawing.tga'],
  ['archive.jp2', 'archive.jp2'],
  ['web.avif', 'web.avif'],
  ['bitmap.bmp', 'bitmap without an ending'],
  ['other.tif', 'scan called so.png'],
  ['animated.apng', 'animated.png'],
])('a picture written as %s and called "%s" is shown and exported', async (written, called) => {
  await runFfmpeg([
    '-i',
    await clip('png', { firstFrame: 4321 }),
    '-frames:v',
    '1',
    join(program.folder, written),
  ]);
  const path = join(program.folder, called);
  // FFmpeg picks the output format from the ending, so the file is written under its true name
  // first and copied afterwards.
  if (called !== written) await copyFile(join(program.folder, written), path);
  const probe = await probeMedia(path);
  expect(probe).toMatchObject({ kind: 'image', durationSec: 5, hasAudio: false, ...SIZE });

  // At 30 frames a second, 0.1 seconds are three frames, hence the three numbers expected from the
  // export.
  const project = aProject([aClip({ sourceOutSec: 0.1 })]);
  Object.assign(project.canvas, SIZE);
  project.assets = [anAsset(probe)];
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  // Polled, because the preview may draw the picture some time after the project is loaded.
  await expect.poll(() => frameNumberOnScreen(program.page, '.preview-frame')).toBe(4321);

  const copies = await mkdtemp(join(program.folder, 'copies-'));
  const plan = await prepareStills(
    usualFiles(buildExportPlan(project)),
    copies,
    new AbortController().signal,
  );
  const video = await renderPicture(plan, ['-c:v', 'ffv1', '-f', 'nut', 'pipe:1'], { workingFolder: copies });
  expect(await frameNumbers(video)).toEqual([4321, 4321, 4321]);
});

// The opposite case: H.264 content wins over a png ending.
test('a film that is called a picture is a film', async () => {
  const film = join(program.folder, 'film.png');
  await copyFile(await clip('h264'), film);
  expect(await probeMedia(film)).toMatchObject({ kind: 'video', hasAudio: true });
});
