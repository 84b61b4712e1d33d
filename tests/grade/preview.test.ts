/*
 * Measures what the preview really shows, by taking screenshots and letting FFmpeg read their
 * pixels. The picture tests load a plain grey, set a grade on track `v1` through the page's store,
 * and poll until the brightness reaches a value that tells right from wrong. One program is
 * shared, and its folder also holds the photo for the two tests that start their own. Those two
 * change how the drawing worker starts, which has no effect on a worker that is already running.
 */
import { truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ColorGrade } from '#shared/types/grade';
import { gradedSize } from '#window/ui/preview/layers/gradedSize';
import { aClip, anAsset, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { placeIn } from '../support/gestures';
import { type RunningProgram, startProgram } from '../support/program';
import { beforePainter, useGraphicsCard } from './painter';

let program: RunningProgram;

beforeAll(async () => {
  program = await startProgram();
});
afterAll(() => program.stop());

/** A grey photo over the whole canvas, on the first video track. */
async function openPhoto(running: RunningProgram, grade: Partial<ColorGrade>): Promise<void> {
  // The file goes into the shared program's folder even when another program opens it, and `-y`
  // replaces the one from an earlier call.
  const path = join(program.folder, 'grey.png');
  // 0x64 is 100, so one stop more light, which doubles it, has to read as 200.
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=0x646464:s=108x192', '-frames:v', '1', '-y', path]);
  const project = aProject([aClip({ assetId: 'grey' })]);
  project.assets.push(anAsset({ id: 'grey', path, kind: 'image', width: 108, height: 192 }));
  await running.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  await setGrade(running, grade);
}

async function setGrade({ page }: RunningProgram, grade: Partial<ColorGrade>): Promise<void> {
  // A grade is on unless the caller says otherwise, because an `enabled` in the argument is spread
  // later and wins. Amounts that are not given are absent from the stored grade, which replaces
  // the former one as a whole.
  const stored = JSON.stringify({ enabled: true, ...grade });
  await page.evaluate(`vellocDebug.store.edit(() => {
    vellocDebug.store.project.tracks.find(({ id }) => id === 'v1').grade = ${stored};
    return true;
  })`);
}

/** How bright the middle of the preview is, 0 to 255. */
async function brightness({ page }: RunningProgram): Promise<number> {
  const box = await (await page.$('.preview-frame'))?.boundingBox();
  if (!box) throw new Error('There is no preview.');
  const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2, width: 4, height: 4 };
  const shot = await page.screenshot({ clip: middle, captureBeyondViewport: false });
  return await brightnessOf(shot);
}

/**
 * Without a position, `crop` takes the pixel in the middle. The first byte is its red, which is
 * enough for grey. Empty output becomes NaN, which matches no expected value.
 */
async function brightnessOf(picture: Uint8Array, crop = 'crop=1:1'): Promise<number> {
  const args = ['-i', 'pipe:0', '-vf', `${crop},format=rgb24`, '-f', 'rawvideo', 'pipe:1'];
  return (await runFfmpeg(args, picture))[0] ?? Number.NaN;
}

test.each([
  ['as large as it shows', 1080, 1920, 300, 533, 2, '600x1066'],
  ['no finer than the film', 640, 360, 1280, 720, 1, '640x360'],
  ['no larger than can be drawn', 8000, 8000, 3000, 3000, 2, '4096x4096'],
])('a picture is graded %s', (_, sourceW, sourceH, shownW, shownH, pixelRatio, expected) => {
  const rect = { width: shownW, height: shownH, centerX: 0, centerY: 0 };
  // The smallest of three limits wins. 300x533 at two pixels each needs 600x1066, less than the
  // film has; 1280x720 is cut to the film's 640x360; 6000x6000 would fit into a film of 8000x8000
  // but is cut to 4096x4096.
  const size = gradedSize(rect, { scale: 1, pixelRatio }, { width: sourceW, height: sourceH });
  expect(`${size.width}x${size.height}`).toBe(expected);
});

/** A stop more light: by the basic amounts alone, and through a table. */
const BASIC = { exposure: 1 };
/**
 * Vibrance is what calls for the table. It leaves grey as it is, so both grades bring 100 to 200.
 */
const TABLE = { exposure: 1, vibrance: 1 };

test('a picture is never seen without its grade when that begins to take a table', async () => {
  const { page } = program;
  await openPhoto(program, BASIC);
  await expect.poll(() => brightness(program)).toBe(200);
  // Screencast frames need not have the size of the page, so `crop` gets the spot as shares of a
  // frame's width and height.
  const place = await page.evaluate(`(() => {
    const { left, top, width, height } = document.querySelector('.preview-frame').getBoundingClientRect();
    return 'iw*' + (left + width / 2) / innerWidth + ':ih*' + (top + height / 2) / innerHeight;
  })()`);
  const session = await page.createCDPSession();
  const seen: Promise<number>[] = [];
  session.on('Page.screencastFrame', ({ data, sessionId }) => {
    // The promise is stored at once, so the list keeps the order in which frames arrive, however
    // long each takes to read.
    seen.push(brightnessOf(Buffer.from(data, 'base64'), `crop=1:1:${place}`));
    // Chromium holds back further frames until earlier ones are acknowledged.
    void session.send('Page.screencastFrameAck', { sessionId });
  });
  // Recording begins before the grade changes, so that the frames of the change itself are caught.
  await session.send('Page.startScreencast', { format: 'png' });
  await setGrade(program, { ...TABLE, exposure: 1.2 });
  // 100 * 2^1.2 is 230. The poll waits for the promise of the latest frame, and before the first
  // frame it gets undefined.
  await expect.poll(() => seen.at(-1)).toBe(230);
  await session.send('Page.stopScreencast');
  // A single frame without its grade would add 100 to this set, and a half-finished one some other
  // value.
  expect(new Set(await Promise.all(seen))).toEqual(new Set([200, 230]));
});

test('no line shows beside a smaller film that lies over a graded one', async () => {
  const { page } = program;
  const path = join(program.folder, 'grey.mp4');
  await runFfmpeg(['-f', 'lavfi', '-i', 'color=0x646464:s=108x192', '-t', '1', '-y', path]);
  const small = aClip({ assetId: 'grey', trackId: 'v2' });
  // The small film moves to the right and up, which leaves the left side of the graded one free
  // for the column measured below.
  Object.assign(small.transform, { x: 324, y: -576, scale: 0.4 });
  const project = aProject([aClip({ assetId: 'grey' }), small]);
  project.assets.push(anAsset({ id: 'grey', path, width: 108, height: 192 }));
  await page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  await setGrade(program, TABLE);
  await expect.poll(() => brightness(program)).toBe(200);
  const { x, y } = await placeIn(page, '.preview-frame', { x: 0.05, y: 0.05 });
  // One pixel wide and 500 high, starting near the top left corner. The graded grey is 200, so a
  // dark line across the column would pull the minimum below the limit.
  const column = `crop=1:500:${Math.round(x)}:${Math.round(y)},format=gray`;
  // A picture of a part of the page is drawn anew, in other pieces.
  const shot = await page.screenshot();
  const pixels = await runFfmpeg(['-i', 'pipe:0', '-vf', column, '-f', 'rawvideo', 'pipe:1'], shot);
  expect(Math.min(...pixels)).toBeGreaterThan(195);
});

test('a grade that is switched on again shows the picture of now', async () => {
  const path = join(program.folder, 'brighter.mp4');
  const sources = ['0x323232', '0x646464'].flatMap((color) => [
    '-f',
    'lavfi',
    '-i',
    `color=${color}:s=108x192:d=1`,
  ]);
  // One second of grey 50, then one of grey 100, with key frames at most five frames apart.
  await runFfmpeg([...sources, '-filter_complex', 'concat', '-g', '5', path]);
  const project = aProject([aClip({ assetId: 'film', sourceOutSec: 2 })]);
  project.assets.push(anAsset({ id: 'film', path, width: 108, height: 192, durationSec: 2 }));
  await program.page.evaluate(`vellocDebug.store.loadProject(${JSON.stringify(project)}, null)`);
  await setGrade(program, TABLE);
  // Film compression can shift the grey a little, hence the margin.
  const near = async (wanted: number) => Math.abs((await brightness(program)) - wanted) < 5;
  await expect.poll(() => near(100)).toBe(true);
  await setGrade(program, { ...TABLE, enabled: false });
  // The playhead enters the brighter half while the grade is off, so its bare 100 is what should
  // show.
  await program.page.evaluate('vellocDebug.store.setPlayhead(1.5)');
  await expect.poll(() => near(100)).toBe(true);
  // The grade now has to turn that 100 into 200. A graded picture kept from the first half would
  // read 2 * 50 = 100, so an old picture cannot pass for the new one.
  await setGrade(program, TABLE);
  await expect.poll(() => near(200)).toBe(true);
});

test('a look is picked and read, and one that is too large says so', async () => {
  const look = join(program.folder, 'My.Look.cube');
  const large = join(program.folder, 'large.cube');
  // The byte order mark must be missing from the text that comes back, and of the two dots in the
  // name only the last may start the ending that is cut off.
  await writeFile(look, '\uFEFFLUT_1D_SIZE 2');
  await writeFile(large, '');
  // This stretches the empty file to one byte over the limit without 40 MB having to be written.
  await truncate(large, 40 * 1024 * 1024 + 1);
  await program.dialogs.answer(look, large, null);
  const picked = await program.page.evaluate(
    '(async () => [await velloc.gradePickLut(), await velloc.gradePickLut(), await velloc.gradePickLut()])()',
  );
  expect(picked).toEqual([
    { path: look, name: 'My.Look', text: 'LUT_1D_SIZE 2' },
    { error: 'the file is over 40 MB, too big for a .cube LUT' },
    null,
  ]);
  // Reading by path answers null for the very file that picking refuses with a message.
  expect(await program.page.evaluate(`velloc.gradeReadLut(${JSON.stringify(large)})`)).toBeNull();
});

test('graded pictures come back by themselves when the graphics card was taken away', async () => {
  await using drawn = await startProgram();
  // This replaces the page's `Worker`, so it has to run before the first graded picture starts
  // one.
  await useGraphicsCard(drawn.page);
  await openPhoto(drawn, TABLE);
  await expect.poll(() => brightness(drawn)).toBe(200);
  // `beforePainter` starts the worker from a blob, and its address is recognised by that.
  const painter = drawn.page.workers().find((worker) => worker.url().startsWith('blob:'));
  await painter?.evaluate(`usedContext.getExtension('WEBGL_lose_context').loseContext()`);
  // Going from 200 to 100 takes a new drawing after the loss, as a picture left from before would
  // stay at 200. Vibrance is kept, so the grade still needs the table.
  await setGrade(drawn, { ...TABLE, exposure: 0 });
  await expect.poll(() => brightness(drawn)).toBe(100);
});

test('a picture that cannot be drawn shows the basic amounts of its grade', async () => {
  await using bare = await startProgram();
  await beforePainter(bare.page, 'OffscreenCanvas.prototype.transferToImageBitmap = null;');
  // 200 is the exposure alone. Blacks are not among the basic amounts, so they must not show here.
  await openPhoto(bare, { ...TABLE, blacks: 100 });
  await expect.poll(() => brightness(bare)).toBe(200);
});
