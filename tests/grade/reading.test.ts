/*
 * Checks the tools that read colours out of pictures: the eyedropper, shot matching and the
 * scopes. FFmpeg makes pictures of known colours in a temporary folder, `open` loads them as a
 * project's only assets, and the page's answers are compared with values worked out here, partly
 * with the program's own functions for placing, grading and measuring. The tests share one page,
 * so each opens its own project first, and a changed page scale has to be set back.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { placeClipPicture } from '#shared/compose/clipPicture';
import { bakeGradeLut, GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import { lutPixels } from '#shared/grade/lutPixels';
import { lumaOf, type Rgb } from '#shared/grade/rgb';
import { vectorPoint } from '#shared/grade/scopeMath';
import { frameStats } from '#shared/grade/shotMatch';
import type { ColorGrade } from '#shared/types/grade';
import { type Clip, defaultTransform, type MediaAsset, type Project } from '#shared/types/project';
import { aClip, anAsset, aProject } from '../support/documents';
import { runFfmpeg } from '../support/ffmpeg';
import { placeIn } from '../support/gestures';
import { gradePageForAll } from './gradePage';

const SIZE = { width: 400, height: 300 };
/** Each pixel's red and green tell where it is. */
const MAP = `color=gray:s=400x300,format=gbrp,geq=r='255*X/W':g='255*Y/H':b=128`;
/**
 * Less saturation and contrast pull the colours towards the middle, so warming and darkening them
 * later cuts off less at the ends.
 */
const SHOT = 'testsrc2=s=400x300,eq=saturation=0.5:contrast=0.7';

let folder: string;
const window = gradePageForAll();

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'velloc-colours-'));
});

afterAll(() => rm(folder, { recursive: true }));

/**
 * The name becomes the asset's id, which clips refer to. The source has to be 400x300 itself,
 * because the asset is given that size without a look at the file.
 */
async function picture(name: string, source: string) {
  const path = join(folder, `${name}.png`);
  await runFfmpeg(['-f', 'lavfi', '-i', source, '-frames:v', '1', '-pix_fmt', 'rgb24', '-y', path]);
  return anAsset({ id: name, kind: 'image', path, hasAudio: false, ...SIZE });
}

/**
 * The given assets replace those that `aProject` brings along. The project is returned for its
 * canvas size.
 */
async function open(clips: Clip[], ...assets: MediaAsset[]): Promise<Project> {
  const project = { ...aProject(clips), assets };
  await window.open(project);
  return project;
}

/**
 * The colour under the crosshair is the line that begins with a number and two spaces; it is
 * undefined while no line does.
 */
const picked = () =>
  window.page.$$eval('.grade-text', (lines) =>
    lines.map((line) => line.textContent).find((line) => /^\d+ {2}/.test(line ?? '')),
  );

test('the eyedropper reads the pixel under the crosshair of a scaled and turned clip, at 150 % too', async () => {
  const clip = aClip({
    assetId: 'map',
    transform: { fitMode: 'fit', x: 120, y: -200, scale: 0.7, rotationDeg: 25, opacity: 1 },
  });
  const map = await picture('map', MAP);
  const { canvas } = await open([clip], map);
  const rect = placeClipPicture(clip, map, canvas.width, canvas.height, clip.transform);
  const turn = (25 * Math.PI) / 180;
  // Turns a share of the picture into a share of the canvas: the distance from the picture's
  // centre in canvas pixels, turned by the clip's 25 degrees, then added to where the centre lies.
  // For u = 0.1 and v = 0.9 the distance is -0.4 of the width and +0.4 of the height.
  const placeOf = (u: number, v: number) => {
    const [x, y] = [(u - 0.5) * rect.width, (v - 0.5) * rect.height];
    return placeIn(window.page, '.preview-frame', {
      x: (rect.centerX + x * Math.cos(turn) - y * Math.sin(turn)) / canvas.width,
      y: (rect.centerY + x * Math.sin(turn) + y * Math.cos(turn)) / canvas.height,
    });
  };
  for (const scale of [1, 1.5]) {
    await window.run(`velloc.setUiScale(${scale})`);
    await window.drawn();
    // The button switches picking on here and off again after both spots. The mouse only moves in
    // between, so nothing is picked.
    await window.press('White Balance');
    for (const [u, v] of [
      [0.1, 0.9],
      [0.62, 0.3],
    ] as const) {
      // Worked out anew for each scale, since the preview can lie elsewhere on the page after a
      // change.
      const at = await placeOf(u, v);
      await window.page.mouse.move(at.x, at.y);
      // At u = 0.1 and v = 0.9 the map holds red 25.5 and green 229.5. A precision of -0.5 allows
      // a distance of 10^0.5 / 2, about 1.6 levels. Blue is 128 all over the map.
      await expect
        .poll(async () => (await picked())?.split('  ').map(Number))
        .toEqual([expect.closeTo(255 * u, -0.5), expect.closeTo(255 * v, -0.5), 128]);
    }
    await window.press('White Balance');
  }
  await window.run('velloc.setUiScale(1)');
});

test('a pick makes the spot grey in one step; off the picture it is refused and goes on until Escape', async () => {
  const wall = await picture('wall', 'color=0x9e8c6b:s=400x300');
  const shot = { assetId: 'wall', transform: defaultTransform('fit') };
  // The second clip starts at 20 seconds, so it does not cover the first one at the start but
  // gives Video 2 something to grade.
  await open([aClip(shot), aClip({ ...shot, trackId: 'v2', timelineStartSec: 20 })], wall);
  await window.press('White Balance');
  const off = await placeIn(window.page, '.preview-frame', { x: 0.5, y: 0.05 });
  await window.page.mouse.click(off.x, off.y);
  await expect.poll(() => window.said()).toBe("White Balance: that point is off this track's picture.");
  // The click belonged to the eyedropper, so it must not have selected a clip as well.
  expect(await window.run('store.selectedClipIds')).toEqual([]);
  const middle = await placeIn(window.page, '.preview-frame');
  // No new press of the button comes before this, so the refused click must have left the
  // eyedropper on.
  await window.page.mouse.click(middle.x, middle.y);
  await expect.poll(() => window.said()).toMatch('white balance set from the pick (Warmth -76, Tint +29)');
  expect([(await window.grade())?.temperature, await window.undoSteps()]).toEqual([-76, 1]);

  // The pick that worked has ended the mode. Otherwise this press would switch it off and Escape
  // would have nothing to stop.
  await window.press('White Balance');
  await window.page.keyboard.press('Escape');
  expect(await window.said()).toBe('White Balance: stopped, nothing changed.');
  const isPicking = async () => (await window.page.$('.is-picking')) !== null;
  await window.press('White Balance');
  // Opening another track's grade ends the picking, as does leaving for another panel further
  // down.
  await window.openGrade('Video 2');
  expect(await isPicking()).toBe(false);
  await window.press('White Balance');
  await window.page.click('#inspector [aria-label="Panel: Settings"]');
  await expect.poll(isPicking).toBe(false);
  await window.page.click('#inspector [aria-label="Panel: Video Editor"]');
  await window.press('White Balance');
  // A press starts picking again after the return, so leaving the panel had really ended it and
  // not just hidden it.
  expect(await isPicking()).toBe(true);
});

test('a shot that was made warmer and darker is matched back to the original', async () => {
  const [original, warm] = [
    await picture('original', SHOT),
    await picture('warm', `${SHOT},colorbalance=rm=0.2:bm=-0.2,eq=brightness=-0.15`),
  ];
  await open([aClip({ assetId: 'original' }), aClip({ assetId: 'warm', trackId: 'v2' })], original, warm);
  await window.press('Match Shot');
  expect(await window.said()).toMatch('Match Shot: no reference yet');
  await window.press('Set Reference');
  await expect.poll(() => window.said()).toMatch('Shot Match: reference set from Video 1 at 0:00');
  // There is a reference now, but it comes from this very track, so matching is still refused.
  await window.press('Match Shot');
  expect(await window.said()).toMatch('the reference is from Video 1 itself');
  await window.openGrade('Video 2');
  await window.press('Match Shot');
  await expect.poll(() => window.said()).toMatch('Video 2: matched to Video 1 at 0:00');

  const pixelsOf = async ({ path }: { path: string }) =>
    new Uint8ClampedArray(await runFfmpeg(['-i', path, '-f', 'rawvideo', '-pix_fmt', 'rgba', '-']));
  const matched = await pixelsOf(warm);
  // The stored grade is applied outside the page, as a check that does not rest on the message
  // alone. `lutPixels` changes `matched` in place, so the statistics below are those of the graded
  // picture.
  lutPixels(bakeGradeLut((await window.grade('v2')) as ColorGrade, null), GRADE_LUT_SIZE, matched);
  const { mean } = frameStats(await pixelsOf(original));
  for (const [channel, value] of frameStats(matched).mean.entries()) {
    // The means run from 0 to 1, so each channel's average may be off by less than 6 of 255
    // levels.
    expect(Math.abs(value - (mean[channel] as number)) * 255).toBeLessThan(6);
  }
  // Matching again must find nothing left to change.
  await window.press('Match Shot');
  await expect.poll(() => window.said()).toMatch('Video 2 already matches');

  // Another project's Video 1 is another track.
  await open([aClip({ assetId: 'warm' })], warm);
  await window.press('Match Shot');
  await expect.poll(() => window.said()).toMatch('Video 1: matched to Video 1 at 0:00');
});

test('test bars stand at their levels in the waveform and in the boxes of the vectorscope', async () => {
  // The bars are made in YUV, so the BT.709 matrix is named for turning them into the RGB values
  // expected below.
  const bars = 'smptehdbars=s=400x300,scale=in_color_matrix=bt709,format=rgb24';
  const box = aClip({ assetId: 'box', timelineStartSec: 10 });
  const drawn = anAsset({ id: 'box', kind: 'image', hasAudio: false, shape: 'rect' });
  await open([aClip({ assetId: 'bars' }), box], await picture('bars', bars), drawn);
  /** The brightest pixel near a place in the scope, from 0 to 255. */
  const lightAt = (x: string, y: number) =>
    window.run<number>(`(({ width }, ctx) => {
      const { data } = ctx.getImageData(Math.round(${x}) - 2, Math.round(${y}) - 2, 5, 5);
      return Math.max(...data.filter((_, at) => at % 4 === 0));
    })(document.querySelector('.scope'), document.querySelector('.scope').getContext('2d'))`);
  // Digits are red, green and blue, in the order of the bars from left to right: '110' becomes
  // 0.75, 0.75, 0, a yellow at 75 %.
  const colors = ['111', '110', '011', '010', '101', '100', '001'].map(
    (channels) => [...channels].map((on) => Number(on) * 0.75) as Rgb,
  );
  for (const [at, color] of colors.entries()) {
    // The seven bars fill the middle three quarters of the width, with an eighth free on either
    // side. The middle of the first lies at 1/8 + (0.5 / 7) * (3/4), about 0.18.
    const share = 1 / 8 + ((at + 0.5) / 7) * (3 / 4);
    // Luma 1 is the top row and 0 is row 149, so the 0.75 of the first bar is looked for near row
    // 37. The x is passed as text because `width` is known only in the page.
    await expect.poll(() => lightAt(`width * ${share}`, (1 - lumaOf(color)) * 149)).toBeGreaterThan(150);
  }
  await window.press('Scope: Vectorscope');
  for (const color of colors) {
    const { x, y } = vectorPoint(color);
    // The vectorscope is a square of 150 pixels in the middle of the canvas, so x counts from half
    // the width and y from the top.
    await expect.poll(() => lightAt(`width / 2 + ${(x - 0.5) * 150}`, y * 150)).toBeGreaterThan(150);
  }
  // What the program draws itself has no colours to grade.
  await window.run('store.setPlayhead(12)');
  // Greys gather in the centre of the vectorscope, and the first bar is one. Darkness there means
  // the bars are gone and the shape drew nothing.
  await expect.poll(() => lightAt('width / 2', 75)).toBe(0);
});
