/*
 * Checks the pictures drawn on timeline clips: film frames, waveforms, spectra and labels. The
 * earlier tests load generated movies into one shared timeline page, change the project through
 * its store or by mouse and keys, and read the canvas pixels back. Frames and sound are read in
 * the background, so these tests poll until something has been drawn before they compare pixels.
 * The later tests need no page and call the drawing helpers directly with small numbers that can
 * be worked out by hand.
 */
import { copyFile, mkdtemp, rm, utimes } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { Clip } from '#shared/types/project';
import { highestPeak, peakLevels } from '#window/ui/timeline/drawing/peaks';
import { gainToLevels, spectrumColumns } from '#window/ui/timeline/drawing/spectrumPainter';
import { thumbnailFrame, wrapWords } from '#window/ui/timeline/drawing/thumbnail';
import { speedLabel } from '#window/ui/timeline/drawing/tileSpeeds';
import { clip } from '../support/clips';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';
import { frameNumberOnScreen } from '../support/frameNumber';
import { timelineForAll } from './timelinePage';

/** Files are read in the background. */
const SOON = { timeout: 15_000 };

const timeline = timelineForAll();

/** A real movie on the tracks, its picture above its sound. */
async function load(changes: Partial<Clip> = {}): Promise<void> {
  const path = await clip('h264', { seconds: 12, sound: 'speech' });
  // Both clips take the same changes, so picture and sound stay cut alike. Their order matters:
  // tests reach the picture as clips[0] and the sound as clips[1].
  const project = aProject([
    aClip({ id: 'picture', linkGroupId: 'pair', ...changes }),
    aClip({ id: 'sound', linkGroupId: 'pair', trackId: 'a1', ...changes }),
  ]);
  project.assets = [anAsset({ path, durationSec: 12, width: 320, height: 180 })];
  await timeline.load(project);
}

/** What is drawn in the lower part of a clip, where its frames or its sound are. */
async function drawn(trackId: string, fromSec: number, toSec: number): Promise<number[]> {
  // The last arguments are heights within the row, as fractions. Subtracting the canvas corner
  // turns places on the page into places on the canvas. The pixels come back flat, four numbers
  // for each, and are spread into a plain array because a typed array does not survive the way out
  // of the page as an array.
  const corner = await timeline.place(fromSec, trackId, 0.75);
  const end = await timeline.place(toSec, trackId, 0.93);
  return (await timeline.page.evaluate(`(() => {
    const canvas = document.querySelector('#timeline canvas');
    const { x, y } = canvas.getBoundingClientRect();
    const area = [${corner.x} - x, ${corner.y} - y, ${end.x - corner.x}, ${end.y - corner.y}].map(Math.round);
    return [...canvas.getContext('2d').getImageData(...area).data];
  })()`)) as number[];
}

/**
 * Counts the different red values, at index 0, 4, 8 and so on. A flat, still empty area gives very
 * few, so a threshold on this count tells whether frames or a waveform have arrived.
 */
const colors = (pixels: readonly number[]) => new Set(pixels.filter((_, at) => at % 4 === 0)).size;
/**
 * Averages all four channels, alpha included, so the result only means something beside that of
 * another area.
 */
const light = (pixels: readonly number[]) => pixels.reduce((sum, value) => sum + value, 0) / pixels.length;

test('a file that another program writes anew shows as it is now, also after an undo', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velloc-test-'));
  const path = join(folder, 'film.mp4');
  // Writes a generated movie over the same path. The time of change is set by hand, 1 and then 2
  // seconds, so the two versions differ in it however quickly they are copied.
  const replaceBy = async (wishes: Parameters<typeof clip>[1], changedSec: number) => {
    await copyFile(await clip('h264', wishes), path);
    await utimes(path, changedSec, changedSec);
  };
  await replaceBy({ seconds: 6, width: 360, height: 640, sound: 'speech' }, 1);
  const project = aProject([aClip({ sourceOutSec: 6 }), aClip({ trackId: 'a1', sourceOutSec: 6 })]);
  project.assets = [anAsset({ path, durationSec: 6, width: 360, height: 640 })];
  await timeline.load(project);
  // The cut gives the later undo a step to take back. At 5 s it lies outside the stretches that
  // are compared.
  await timeline.run(`store.setPlayhead(5), store.cutAtPlayhead('all'), store.setPlayhead(0)`);
  const frame = () => frameNumberOnScreen(timeline.page, '.preview-frame');
  await expect.poll(frame, SOON).toBe(0);
  await expect.poll(async () => colors(await drawn('a1', 1, 5)), SOON).toBeGreaterThan(20);
  await expect.poll(async () => colors(await drawn('v1', 1, 5)), SOON).toBeGreaterThan(60);
  const [strip, wave] = [await drawn('v1', 1, 3), await drawn('a1', 1, 3)];

  // The new film is shorter, smaller and silent, and counts its frames from 1000, so the length,
  // the width, the waveform and the number in the preview must all change.
  await replaceBy({ seconds: 4, width: 270, height: 480, firstFrame: 1000 }, 2);
  // Sent by hand, as a window does when the user comes back to it from another program.
  await timeline.page.evaluate('dispatchEvent(new Event("focus"))');
  await expect.poll(frame, SOON).toBe(1000);
  await expect.poll(() => drawn('v1', 1, 3), SOON).not.toEqual(strip);
  await expect.poll(() => drawn('a1', 1, 3), SOON).not.toEqual(wave);
  const facts = () =>
    timeline.run(`store.project.assets.map(({ durationSec, width }) => [durationSec, width]).flat()`);
  expect(await facts()).toEqual([4, 270]);
  // Undo joins the cut clips again, two of 6 s each, but must not bring back the old facts of the
  // file: the asset stays at 4 s and 270 px although the clips reach beyond its end.
  await timeline.run('store.undo()');
  await expect.poll(facts).toEqual([4, 270]);
  expect(await timeline.run('store.project.clips.map((clip) => clip.sourceOutSec)')).toEqual([6, 6]);
  await rm(folder, { recursive: true });
});

test('frames and waveform stay where they are while the start of their clip is dragged', async () => {
  // Ten seconds of source at speed 1.25 last 8 s on the timeline, so the compared stretch from 4
  // to 7 s lies inside the clip before and during the drag.
  await load({ sourceInSec: 1, sourceOutSec: 11, speed: 1.25 });
  await timeline.run(`store.selectClip('picture')`);
  await expect.poll(async () => colors(await drawn('v1', 4, 7)), SOON).toBeGreaterThan(60);
  await expect.poll(async () => colors(await drawn('a1', 4, 7)), SOON).toBeGreaterThan(20);
  const before = [await drawn('v1', 4, 7), await drawn('a1', 4, 7)];

  const { mouse } = timeline.page;
  const edge = await timeline.place(0.05, 'v1', 0.06);
  const to = await timeline.place(2.3, 'v1', 0.06);
  await mouse.move(edge.x, edge.y);
  await mouse.down();
  await mouse.move(to.x, to.y, { steps: 5 });
  await timeline.drawn();
  expect(await timeline.run(`store.project.clips[0].timelineStartSec`)).toBeGreaterThan(2);
  // Read while the button is still down, since it is the drawing during the drag that must hold
  // still.
  const during = [await drawn('v1', 4, 7), await drawn('a1', 4, 7)];
  await mouse.up();
  // Compared as joined text, so a failure shows two booleans and not thousands of numbers.
  expect(during.map((pixels, at) => pixels.join() === before[at]?.join())).toEqual([true, true]);
});

test('frames meet on whole pixels of the screen, or a graphics card draws lines between them', async () => {
  await load();
  await expect.poll(async () => colors(await drawn('v1', 1, 4)), SOON).toBeGreaterThan(60);
  // At 1.5 screen pixels to one of the page, a whole page pixel can fall between two of the
  // screen: 101 becomes 151.5.
  await timeline.page.setViewport({ width: 1366, height: 700, deviceScaleFactor: 1.5 });
  await timeline.drawn();
  // Wraps drawImage for the length of one redraw. Calls with eight numbers after the image give a
  // source and a target box, and the fifth number is the target's left edge. Two animation frames
  // are awaited so that the requested redraw has run before the real method is put back. The edges
  // are then turned into screen pixels.
  const starts = (await timeline.page.evaluate(`(async () => {
    const surface = CanvasRenderingContext2D.prototype;
    const { drawImage } = surface;
    const starts = [];
    surface.drawImage = function (image, ...places) {
      if (places.length === 8) starts.push(places[4]);
      return drawImage.call(this, image, ...places);
    };
    vellocDebug.timeline.requestRedraw();
    await new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
    surface.drawImage = drawImage;
    return starts.map((px) => px * devicePixelRatio);
  })()`)) as number[];
  // Set back before the expectations, so a failing one does not leave the shared page at the wrong
  // size.
  await timeline.page.setViewport({ width: 1680, height: 950 });
  expect(starts.length).toBeGreaterThan(5);
  expect(starts.filter((px) => Math.abs(px - Math.round(px)) > 1e-6)).toEqual([]);
});

test('the sound is drawn as loud as it plays, and as a spectrum when asked for', async () => {
  await load();
  const loudness = async (volume: number) => {
    await timeline.run(`(store.project.clips[1].volume = ${volume}, store.notify())`);
    await timeline.drawn();
    return light(await drawn('a1', 0.2, 1.8));
  };
  // The silent level is measured once, before polling starts; only the loud one is measured again
  // until the waveform is there.
  await expect.poll(() => loudness(1), SOON).toBeGreaterThan((await loudness(0)) + 5);
  // The right side is measured last and leaves the volume at 1, which is the state the waveform is
  // kept in below.
  expect(await loudness(0.4)).toBeLessThan(await loudness(1));

  const waveform = await drawn('a1', 0.2, 1.8);
  const pressShiftW = async () => {
    await timeline.page.keyboard.down('Shift');
    await timeline.page.keyboard.press('KeyW');
    await timeline.page.keyboard.up('Shift');
    await timeline.drawn();
  };
  await pressShiftW();
  await expect.poll(async () => (await drawn('a1', 0.2, 1.8)).join() !== waveform.join(), SOON).toBe(true);
  const whole = light(await drawn('a1', 0.2, 1.8));
  await timeline.run(`(store.project.clips[1].lowCutHz = 2000, store.notify())`);
  await timeline.drawn();
  expect(light(await drawn('a1', 0.2, 1.8))).toBeLessThan(whole);
  // With the cut off and the second Shift+W, every setting is as it was when the waveform was
  // kept, so the pixels must match exactly.
  await timeline.run(`(store.project.clips[1].lowCutHz = 0, store.notify())`);
  await pressShiftW();
  expect((await drawn('a1', 0.2, 1.8)).join() === waveform.join()).toBe(true);
});

test('the highest peak of any stretch is found as if every peak were read', () => {
  // 7919 and 1009 share no factor, so the 1000 peaks all differ and lie in scrambled order.
  // Dividing by 1024 is exact in binary, which lets the test ask for equality.
  const peaks = Array.from({ length: 1000 }, (_, at) => ((at * 7919) % 1009) / 1024);
  const levels = peakLevels({ peaksPerSec: 100, peaks });
  // Both ends are inclusive. The pairs cover everything, a single peak, two neighbours, uneven
  // ends, a stretch from one multiple of 64 to the next, and stretches that stick out on either
  // side.
  for (const [first, last] of [
    [0, 999],
    [3, 3],
    [7, 8],
    [5, 700],
    [64, 127],
    [-9, 20],
    [990, 2000],
  ] as const) {
    // Only the start is clamped: slice would count a negative one from the end, while it cuts a
    // too large end by itself.
    expect(highestPeak(levels, first, last)).toBe(Math.max(...peaks.slice(Math.max(0, first), last + 1)));
  }
  // Stretches wholly outside give 0. They stand apart because Math.max of nothing is -Infinity.
  expect([highestPeak(levels, -20, -3), highestPeak(levels, 1000, 1010)]).toEqual([0, 0]);
});

test('a stretch of source takes the columns of the spectrum that cover it', () => {
  // Twenty levels in two bands make ten columns, one second of sound at ten a second. So 0.8 to 5
  // s is cut to columns 8 and 9, and 2 to 3 s has none.
  const spec = {
    colsPerSec: 10,
    bands: 2,
    minHz: 20,
    maxHz: 20000,
    floorDb: -84,
    levels: new Uint8Array(20),
  };
  const columns = (oneSec: number, otherSec: number) => {
    const found = spectrumColumns(spec, oneSec, otherSec);
    return found && [found.first, found.last];
  };
  expect(columns(0.3, 0.5)).toEqual([3, 5]);
  expect(columns(0.5, 0.3)).toEqual([3, 5]);
  expect(columns(-1, 0.1)).toEqual([0, 1]);
  expect(columns(0.8, 5)).toEqual([8, 9]);
  expect([columns(2, 3), columns(-2, -1)]).toEqual([null, null]);
  expect(gainToLevels(1, -84)).toBeCloseTo(0);
  // A gain of 0.1 is -20 dB, and 255 steps span the 84 dB, which makes about -60.7 steps.
  expect(gainToLevels(0.1, -84)).toBeCloseTo((-20 / 84) * 255);
  // Silence has no finite decibel value; -256 takes even the highest level, 255, below zero.
  expect(gainToLevels(0, -84)).toBe(-256);
});

test('a clip says how fast it runs, from its first speed to its last', () => {
  expect(speedLabel(aClip({ speed: 0.333 }))).toBe('0.33x');
  expect(speedLabel(aClip({ events: [anEvent(2, 1, { speed: 2.5 })] }))).toBe('1x > 2.5x');
});

test('a storyboard thumbnail fits its frame and its hint to its size', () => {
  expect(thumbnailFrame(24)).toEqual({ bevel: 2, chamfer: 5 });
  expect(thumbnailFrame(400)).toEqual({ bevel: 4, chamfer: 14 });
  // Each letter counts 5 px. "click me" is exactly 40 wide and still fits, while "Double" needs 30
  // and cannot be set in 20, which gives null.
  const wrapped = (width: number) => wrapWords('Double click me to edit', width, ({ length }) => 5 * length);
  expect(wrapped(40)).toEqual(['Double', 'click me', 'to edit']);
  expect(wrapped(1000)).toEqual(['Double click me to edit']);
  expect(wrapped(20)).toBeNull();
});
