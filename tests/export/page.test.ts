/*
 * Drives the export page of the running program as a user would and then looks into the files it
 * wrote. A test loads a project into the window's store, opens the page by its shortcut, lays out
 * answers for the file dialogs and presses keys; FFmpeg and the frame numbers in the test film
 * tell what came out. One program and one page serve all tests, so these must run one after
 * another, and what a test sets in the window may still be there for the next. The folder for the
 * files is new each time.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { defaultHighlight } from '#shared/types/highlight';
import {
  type Clip,
  createEmptyProject,
  defaultTransform,
  makeTrack,
  type Project,
} from '#shared/types/project';
import { defaultShape } from '#shared/types/shape';
import type {} from '#window/bridge';
import { clip } from '../support/clips';
import { aClip, anAsset } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { frameNumbers } from '../support/frameNumber';
import { type RunningProgram, startProgram } from '../support/program';

/**
 * For waits that hang on an export, which may take longer than Puppeteer's usual 30 seconds.
 */
const LIMIT = { timeout: 60_000 };

let program: RunningProgram;
let page: Page;
let folder: string;

beforeAll(async () => {
  program = await startProgram();
  page = program.page;
  await page.setViewport({ width: 1680, height: 950 });
});

afterAll(() => program.stop());

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  // Vitest runs the returned function after the test, so the folder goes even when the test fails.
  return () => rm(folder, { recursive: true });
});

/** Half a second from the clip's tenth frame on, at half its size, with its sound. */
async function smallEdit(): Promise<Project> {
  const path = await clip('h264', { seconds: 1 });
  const project = createEmptyProject('Small', 'landscape_1080p');
  Object.assign(project.canvas, { width: 320, height: 180 });
  // At 30 frames a second this covers frames 10 to 24, which are 15 frames or 0.5 s.
  const stretch = { sourceInSec: 10 / 30, sourceOutSec: 25 / 30 };
  const picture = aClip(stretch);
  picture.transform.scale = 0.5;
  project.assets.push(anAsset({ path, durationSec: 1, width: 320, height: 180 }));
  // The second clip has the same stretch on the sound track, so picture and sound stay together.
  project.clips.push(picture, aClip({ ...stretch, trackId: 'a1' }));
  return project;
}

async function openExportPage(project: Project): Promise<void> {
  // The function runs inside the window and can't see variables of the test, so the project is
  // handed over as an argument.
  await page.evaluate((opened) => vellocDebug.store.loadProject(opened, null), project);
  await page.keyboard.down('Control');
  await page.keyboard.press('KeyE');
  // Without letting go, later keys such as Escape would arrive with Control held.
  await page.keyboard.up('Control');
  await page.waitForSelector('.export-page', { visible: true });
}

const key = (name: string) => `.export-page [aria-label="${name}"]`;
/**
 * One key for two jobs: it starts an export and, while one runs, cancels it.
 */
const EXPORT = '.export-page .fw-key--wide';
const words = (selector: string) => page.$eval(selector, (element) => element.textContent);
/**
 * In parts of the picture: a clip at half size in the middle covers this area, and the frame
 * number is read there.
 */
const CENTRE = { x: 0.25, y: 0.25, width: 0.5, height: 0.5 };
const FRAMES = Array.from({ length: 15 }, (_, frame) => frame + 10);

/** Waits for the box that names the written files, reads it and closes it. */
async function exportComplete(): Promise<string | null> {
  const files = await page.waitForSelector('.dialog__files', LIMIT);
  const names = await files?.evaluate((element) => element.textContent);
  await page.keyboard.press('Escape');
  // Waits until the box is gone, or the next export could find the old one and read its names.
  await page.waitForSelector('.dialog__files', { hidden: true });
  return names ?? null;
}

test('an edit is written as it was cut, and the next export gets a name of its own', async () => {
  await openExportPage(await smallEdit());
  expect(await words(EXPORT)).toBe('Export...');
  // The answer has to be ready before the click that opens the dialog. Percent sign, space and
  // quotes must all reach the file name unchanged.
  await program.dialogs.answer(join(folder, '50% "Off".mp4'));
  await page.locator(EXPORT).click();
  expect(await exportComplete()).toBe('50% "Off".mp4');
  expect(await frameNumbers(join(folder, '50% "Off".mp4'), { place: CENTRE })).toEqual(FRAMES);
  expect(await words('.export-destination__name')).toBe('50% "Off"-1.mp4');
  expect(await words('.export-say')).toMatch(/^Wrote 50% "Off"\.mp4 in \d+\.\d s\.$/);
  expect(await page.$$eval(key('Show in Folder'), (keys) => keys.every((one) => one.checkVisibility()))).toBe(
    true,
  );

  // Whoever double-clicks keys by habit means one press.
  await page.locator(EXPORT).click({ count: 2 });
  // No new answer was given to a dialog: this export goes to the name the page already offered.
  expect(await exportComplete()).toBe('50% "Off"-1.mp4');
  // A second press taken seriously would have cancelled the export or started a third.
  expect(await readdir(folder)).toHaveLength(2);
});

test('a cancelled export leaves nothing behind', async () => {
  const project = await smallEdit();
  // A minute of film on a large canvas keeps the export busy long enough to be caught in the
  // middle.
  const path = await clip('h264', { seconds: 60 });
  Object.assign(project.canvas, { width: 1920, height: 1080 });
  project.assets = [anAsset({ path, durationSec: 60, width: 320, height: 180 })];
  project.clips = [aClip({ sourceOutSec: 60 })];
  await openExportPage(project);
  await program.dialogs.answer(join(folder, 'Long.mp4'));
  await page.locator(EXPORT).click();
  // Waits for at least 1%, so that the cancelling hits an export that is truly under way.
  await page.waitForFunction(
    () => /: [1-9]\d*%/.test(document.querySelector('.export-say')?.textContent ?? ''),
    LIMIT,
  );
  expect(await words(EXPORT)).toBe('Cancel');
  await page.locator(EXPORT).click();
  await page.waitForFunction(() => document.querySelector('.export-page .fw-key--gateway'), LIMIT);
  expect(await words('.export-say')).toBe('Cancelled. Long.mp4 was not written or changed.');
  // Looks at the folder itself: neither the video nor a half-written file may be left in it.
  expect(await readdir(folder)).toEqual([]);
});

/** A light, a box and a photo that glows, beside each other for this long. */
async function drawnEdit(lengthSec: number): Promise<Project> {
  const project = await smallEdit();
  project.canvas.backgroundColor = '#305070';
  const still = { kind: 'image', fps: null, hasAudio: false } as const;
  // The first two files don't exist. Light and box are drawn from their settings, so an export
  // that tried to read them would fail.
  project.assets = [
    anAsset({ ...still, id: 'light', path: '/gone/light.png', highlight: true }),
    anAsset({ ...still, id: 'box', path: '/gone/box.png', shape: 'rect' }),
    anAsset({ ...still, id: 'photo', path: await clip('png'), width: 320, height: 180 }),
  ];
  // The transform comes after the changes, so place and size are those of the arguments. On a
  // canvas 320 wide the drawings are 70, 80 and 320 x 0.25 = 80 wide and centred at -105, 0 and
  // 105, which leaves gaps between them.
  const one = (assetId: string, x: number, scale: number, changes: Partial<Clip>) =>
    aClip({
      assetId,
      sourceInSec: 0,
      sourceOutSec: lengthSec,
      ...changes,
      transform: { ...defaultTransform('custom'), x, scale },
    });
  project.clips = [
    one('light', -105, 1, { highlight: { ...defaultHighlight(), boxW: 70, boxH: 90, thickness: 4 } }),
    one('box', 0, 1, { trackId: 'v2', shape: { ...defaultShape(), boxW: 80, boxH: 60, shadowOpacity: 80 } }),
    one('photo', 105, 0.25, {
      trackId: 'v3',
      motion: { glow: { amount: 100, speed: 1 }, float: { amount: 100, speed: 1 } },
    }),
  ];
  project.tracks.unshift(makeTrack('v3', 'video', 3));
  return project;
}

test('what the program draws is exported as the preview shows it, wherever its files are', async () => {
  await openExportPage(await drawnEdit(1));
  // Half a second is frame 15, and files count from 1, so its picture is frame_000016.png.
  await page.evaluate(() => vellocDebug.store.setPlayhead(0.5));
  const preview = await page.waitForSelector('.preview-frame');
  const shown = (await preview?.screenshot()) as Uint8Array;
  await program.dialogs.answer(folder);
  await page.locator(key('Export PNG Frames (Alpha)...')).click();
  const frames = join(folder, (await exportComplete()) ?? '');
  // The frames are see-through beside the drawings.
  const ground = `color=0x305070:s=320x180:d=1,format=gbrp[ground]`;
  // Brings the screenshot and the frame to one size on one ground, so they can be compared. The
  // ground lasts a second; shortest ends the output with the single picture.
  const laid = `[0]scale=320:180:flags=area[picture];${ground};[ground][picture]overlay=format=gbrp:shortest=1`;
  const pixels = (picture: string, input?: Uint8Array) =>
    runFfmpeg(
      ['-i', picture, '-filter_complex', laid, '-f', 'rawvideo', '-pix_fmt', 'rgb24', 'pipe:1'],
      input,
    );
  const [seen, written] = [await pixels('pipe:0', shown), await pixels(join(frames, 'frame_000016.png'))];
  const apart = seen.map((value, at) => Math.abs(value - (written[at] as number)));
  // A mean leaves room for the scaling of the screenshot, which blurs edges a little.
  expect(apart.reduce((sum, value) => sum + value, 0) / apart.length).toBeLessThan(2);
  // Two empty pictures would be alike as well, so this makes sure that something was drawn.
  expect(new Set(written).size).toBeGreaterThan(100);
});

test('an export that is cancelled while its frames are drawn leaves nothing behind', async () => {
  const project = await drawnEdit(60);
  Object.assign(project.canvas, { width: 1920, height: 1080 });
  await openExportPage(project);
  await program.dialogs.answer(join(folder, 'Drawn.mp4'));
  // Settles the place first, so the key pressed next starts the export without a dialog.
  await page.locator(key('Choose File')).click();
  await page.waitForFunction(() =>
    document.querySelector('.export-page')?.textContent?.includes('Drawn.mp4'),
  );
  await page.locator(EXPORT).click();
  // Cancels in the stage before the video is written, while the frames themselves are being drawn.
  await page.waitForFunction(
    () => document.querySelector('.export-say')?.textContent?.startsWith('Drawing frames: '),
    LIMIT,
  );
  await page.locator(EXPORT).click();
  await page.waitForFunction(() => document.querySelector('.export-page .fw-key--gateway'), LIMIT);
  expect(await words('.export-say')).toBe('Cancelled. Drawn.mp4 was not written or changed.');
  // The drawn frames lie in the system's temporary folder. The process number in the name keeps
  // leftovers of other runs out of the count.
  const left = (await readdir(tmpdir())).filter((name) =>
    name.startsWith(`velloc-drawn-${program.process.pid}-`),
  );
  expect([left, await readdir(folder)]).toEqual([[], []]);
});

test('the sound alone and see-through frames go beside the video', async () => {
  await openExportPage(await smallEdit());
  // Three dialogs will ask, and the answers are in their order: the video, the sound, the folder
  // for the frames.
  await program.dialogs.answer(join(folder, 'Clip.mp4'), join(folder, 'Clip.wav'), folder);
  // Waits until the key has found its place.
  await page.locator(key('Choose File')).click();
  await page.waitForFunction(() => document.querySelector('.export-page')?.textContent?.includes('Clip.mp4'));

  await page.locator(key('Export Audio Only...')).click();
  expect(await exportComplete()).toBe('Clip.wav');
  const sound = await runFfmpeg(['-i', join(folder, 'Clip.wav'), '-f', 's16le', '-ac', '1', 'pipe:1']);
  // Two bytes a sample and 48000 samples a second: half a second is 48000 bytes. No rate is asked
  // of FFmpeg, so this also pins the rate of the file.
  expect(sound.length / 2 / 48_000).toBeCloseTo(0.5, 2);

  await page.locator(key('Export PNG Frames (Alpha)...')).click();
  expect(await exportComplete()).toBe('Clip_frames');
  // Folders are listed in no promised order. The numbers in the names are padded with zeros, so
  // sorting puts the frames in order of time.
  const frames = (await readdir(join(folder, 'Clip_frames'))).sort();
  const numbers = frames.map((name) => frameNumbers(join(folder, 'Clip_frames', name), { place: CENTRE }));
  expect((await Promise.all(numbers)).flat()).toEqual(FRAMES);
  const first = join(folder, 'Clip_frames', frames[0] ?? '');
  const alpha = await runFfmpeg(['-i', first, '-vf', 'alphaextract', '-f', 'rawvideo', 'pipe:1']);
  // One byte a pixel: the first is the corner beside the clip and must be see-through, row 90 at
  // column 160 is the middle and must be solid.
  expect([alpha[0], alpha[90 * 320 + 160]]).toEqual([0, 255]);
  // The last dialog was for the folder, so the one before it was for the sound. It has to offer
  // the video's name with the ending of a sound file.
  expect((await program.dialogs.asked()).at(-2)?.join(' ')).toContain(join(folder, 'Clip.mp3'));
});

test('captions are burned into the picture when the settings say so', async () => {
  const project = await smallEdit();
  // Leaves the sound clip alone, so that nothing but the background and the captions is in the
  // picture.
  project.clips = project.clips.filter(({ trackId }) => trackId === 'a1');
  // More than are handed over at once.
  const later = Array.from({ length: 30 }, () => ({ startSec: 0.6, endSec: 1, text: 'later' }));
  for (const asset of project.assets)
    asset.captions = [{ startSec: 0, endSec: 0.6, text: 'HHHHH' }, ...later];
  project.canvas.backgroundColor = '#ff0000';
  await page.click('.panel-modes [data-value="settings"]');
  // Nothing here sets this back, so a test added after this one would have to reckon with burned
  // captions.
  await page.locator('.setting-row [data-value="burn"]').click();
  await openExportPage(project);
  expect(await words('.export-say')).toContain('burned into the picture');
  // Gives false in place of the text where an amount could break across lines, so one comparison
  // checks both wording and style.
  const unbroken = await page.$$eval('.export-say > *', (amounts) =>
    amounts.map((amount) => getComputedStyle(amount).whiteSpace === 'nowrap' && amount.textContent),
  );
  expect(unbroken).toEqual(['320 x 180', '30 fps', '0.5 s']);
  await program.dialogs.answer(join(folder, 'Burned.mp4'));
  await page.locator(key('Choose File')).click();
  await page.waitForFunction(() => document.querySelector('.export-page')?.textContent?.includes('Burned'));
  await page.locator(EXPORT).click();
  expect(await exportComplete()).toContain('Burned.mp4');
  const film = join(folder, 'Burned.mp4');
  const frames = await runFfmpeg(['-i', film, '-pix_fmt', 'rgb24', '-f', 'rawvideo', 'pipe:1']);
  // Looks at the red byte in frame 5. The clip starts 0.333 s into its source, so that frame lies
  // at 0.5 s, before the first caption ends at 0.6. On a red ground the dark box shows as a low
  // value and the light letter as a high one.
  const red = (x: number, y: number) => frames[((5 * 180 + y) * 320 + x) * 3] as number;
  // Beside the words, in the box around them, and in a letter.
  expect([red(60, 157) > 230, red(136, 157) < 90, red(141, 157) > 180]).toEqual([true, true, true]);
});
