/*
 * Draws small grey pictures by formula, has their edges found and checks where the outline lies.
 * Plain masks, masks that allow for zoom, and the shrinking and growing of pictures are each
 * tested on shapes whose edges are known from the formula. A mask holds one number per pixel, row
 * after row, which the helpers read as on or off.
 */
import { expect, test } from 'vitest';
import { ghostEdgeMask } from '#window/ghost/edgeMask';
import { ghostEdgeMaskZoomed, growMask, shrinkForZoom, shrinkPicture } from '#window/ghost/zoomedEdgeMask';
import type { GhostMask } from '#window/state/view';

/** A picture whose grey follows from the place. */
function picture(width: number, height: number, grey: (x: number, y: number) => number): Uint8ClampedArray {
  // Four bytes make a pixel: three get the grey value, the fourth is a full alpha. With a width of
  // 60, byte 244 belongs to pixel 61, thus to x = 1, y = 1.
  return Uint8ClampedArray.from({ length: 4 * width * height }, (_, at) => {
    const pixel = Math.floor(at / 4);
    return at % 4 === 3 ? 255 : grey(pixel % width, Math.floor(pixel / width));
  });
}

/** Where a row's outline is. */
const onIn = ({ data, width }: GhostMask, y: number) =>
  [...data.subarray(y * width, (y + 1) * width).entries()].filter(([, on]) => on).map(([x]) => x);
const count = ({ data }: GhostMask) => data.reduce((sum, on) => sum + on, 0);

test('hard shapes get one thin line, and nothing else does', () => {
  const halves = picture(60, 40, (x) => (x < 30 ? 20 : 230));
  const step = ghostEdgeMask(halves, 60, 40);
  // The step lies between columns 29 and 30, and either may carry the line, but not both. The four
  // rows at the top and at the bottom are left out.
  for (let y = 4; y <= 35; y += 1) expect([[29], [30]]).toContainEqual(onIn(step, y));

  const inside = (at: number) => at >= 20 && at < 60;
  const boxed = picture(80, 80, (x, y) => (inside(x) && inside(y) ? 240 : 10));
  const box = ghostEdgeMask(boxed, 80, 80);
  // Row 40 crosses the left and the right side of the box; row 5 runs above it.
  expect([onIn(box, 40).length, onIn(box, 5).length]).toEqual([2, 0]);

  const flat = picture(60, 40, () => 128);
  const speck = picture(60, 40, (x, y) => (x === 30 && y === 20 ? 255 : 0));
  expect([flat, speck].map((one) => count(ghostEdgeMask(one, 60, 40)))).toEqual([0, 0]);
});

test('the soft edges of an enlarged picture are found on its own scale, or by looking coarser', () => {
  // The grey climbs from 20 to 230 over 40 columns, about 5 per pixel, so no single step stands
  // out.
  const soft = picture(400, 300, (x) => 20 + 210 * Math.min(1, Math.max(0, (x - 180) / 40)));
  expect(count(ghostEdgeMask(soft, 400, 300))).toBe(0);
  const found = ghostEdgeMaskZoomed(soft, 400, 300, 10);
  const rows = Array.from({ length: 300 }, (_, y) => onIn(found, y));
  // Not each of the 300 rows has to show the edge, but more than 180 points must be found, all
  // near the slope and at most two to a row.
  expect(rows.flat().length).toBeGreaterThan(180);
  expect(rows.flat().every((x) => x >= 175 && x <= 225)).toBe(true);
  expect(rows.every((row) => row.length <= 2)).toBe(true);
  expect(count(ghostEdgeMaskZoomed(soft, 400, 300, 1))).toBeGreaterThan(180);

  const sharp = picture(400, 300, (x) => (x < 200 ? 20 : 230));
  // Where the picture has hard edges at its own size, allowing for zoom must change nothing.
  expect(ghostEdgeMaskZoomed(sharp, 400, 300, 1)).toEqual(ghostEdgeMask(sharp, 400, 300));
  // The factor is rounded down to 8 for 8.7, stops at 32, and falls back to 1 for what is no
  // number.
  expect([1, 8.7, 500, Number.NaN].map(shrinkForZoom)).toEqual([1, 8, 32, 1]);
});

test('a picture shrinks to the means of its squares, and an outline grows by lines', () => {
  const large = picture(5, 3, (x) => (x < 4 ? 0 : 200));
  // Five columns in squares of two make three, and the last square holds column 4 alone: its mean
  // is 200, not watered down by a missing neighbour. Byte 8 is where the third pixel starts.
  const small = shrinkPicture(large, 5, 3, 2);
  expect([small.width, small.height, small.data[0], small.data[8]]).toEqual([3, 2, 0, 200]);
  // Each small pixel covers 4 x 4 large ones. The two points land at 2, 2 and 6, 6, and the line
  // between them fills the rows from 2 to 6 with one pixel each.
  const grown = growMask({ width: 2, height: 2, data: Uint8Array.of(1, 0, 0, 1) }, 4, 8, 8);
  expect([0, 1, 2, 3, 4, 5, 6, 7].map((y) => onIn(grown, y))).toEqual([[], [], [2], [3], [4], [5], [6], []]);
});
