/*
 * Checks the storyboard's arithmetic and its undo history as plain functions and objects, without
 * a browser.
 */
import { expect, test } from 'vitest';
import { strokeNear } from '#window/ui/storyboard/erasing';
import { PageHistory } from '#window/ui/storyboard/pageHistory';
import { placePicture, sizedPicture } from '#window/ui/storyboard/pictureLayer';

// Points are x and y in turn. With a reach of 10, 5 beside the line is near and 30 is not; 50 past
// its end is not either.
test.each([
  [[0, 0, 100, 0], 50, 5, true],
  [[0, 0, 100, 0], -3, 0, true],
  [[0, 0, 100, 0], 50, 30, false],
  [[0, 0, 100, 0], 150, 0, false],
  [[20, 20], 25, 20, true],
  [[20, 20], 40, 20, false],
])('the eraser finds the line %j from %i, %i: %s', (points, x, y, isNear) => {
  expect(strokeNear({ id: '', color: '', width: 6, points }, x, y, 10)).toBe(isNear);
});

test('a picture comes in its own size, or as large as the page has room for', () => {
  const page = { width: 1080, height: 1920 };
  const place = (width: number, height: number) => placePicture('', { width, height }, page, 500, 500);
  // The width is 60% of 1080, so 648 by 162, centred on 500: x is 500 - 324 = 176.
  expect(place(4000, 1000)).toMatchObject({ x: 176, y: 419, w: 648, h: 162 });
  expect(place(100, 50)).toMatchObject({ w: 100, h: 50 });
  expect(sizedPicture(place(100, 50), 100, 0)).toMatchObject({ w: 200, h: 100 });
  // Shrinking stops at 16 by 8 and keeps the shape.
  expect(sizedPicture(place(100, 50), -500, -500)).toMatchObject({ w: 16, h: 8 });
});

test('a page that is back where it was has nothing to save', () => {
  const history = new PageHistory({ strokes: [], texts: [] });
  const empty = history.page;
  history.add({ ...empty, strokes: [{ id: 'a', color: '#ffffff', width: 6, points: [1, 1] }] });
  // The entries run from left to right, so the second `isChanged` is read after the undo.
  expect([history.isChanged, history.undo(), history.isChanged, history.undo()]).toEqual([
    ...[true, true, false, false],
  ]);
  expect([history.redo(), history.page.strokes.length]).toEqual([true, 1]);
});
