/*
 * Checks where skylinePack puts boxes in a panel of a given width, and how tall the result is.
 * Each row writes sizes and places as short strings, which the test turns into boxes and back.
 * Places are compared in the order the boxes were given.
 */
import { expect, test } from 'vitest';
import { skylinePack } from '#window/parts/panel/skylinePack';

// In the second row the third box goes under the 80 high one: 80 + 16 = 96. It ends at 196, so the
// first box, 230 high, sets the height.
test.each([
  ['side by side', 300, [10, 10], '100x50 100x80', '0,0 110,0', 80],
  [
    'beside a short one before under the tallest',
    520,
    [20, 16],
    '300x230 200x80 200x100',
    '0,0 320,0 320,96',
    230,
  ],
  ['at the left when there is no room beside', 400, [20, 16], '300x100 300x50', '0,0 0,116', 166],
  ['at the left edge when wider than the panel', 300, [20, 16], '500x40', '0,0', 40],
  ['over two columns, under the lower one', 420, [20, 10], '200x30 200x60 420x10', '0,0 220,0 0,70', 80],
  ['with a gap to what stands on their right', 420, [20, 10], '200x30 200x60 210x10', '0,0 220,0 0,70', 80],
  [
    'in line with what is above them',
    520,
    [20, 16],
    '220x50 280x100 200x60 280x40',
    '0,0 240,0 0,66 240,116',
    156,
  ],
  ['to the left, where that is hardly lower', 210, [10, 16], '100x60 100x50 100x20', '0,0 110,0 0,76', 96],
  ['nothing', 300, [20, 16], '', '', 0],
] as const)('columns go %s', (_where, width, [gapX, gapY], columns, expected, height) => {
  // Splitting an empty string gives one empty piece. Dropping it lets the last row pass no boxes
  // at all.
  const boxes = columns
    .split(' ')
    .filter(Boolean)
    .map((column) => column.split('x').map(Number) as [number, number])
    .map(([boxWidth, boxHeight]) => ({ width: boxWidth, height: boxHeight }));
  const packed = skylinePack(boxes, width, gapX, gapY);
  expect(packed.places.map(({ x, y }) => `${x},${y}`).join(' ')).toBe(expected);
  expect(packed.height).toBe(height);
});
