/*
 * Checks rules of the window that need no running program: the limits of panel sizes, the text of
 * timecodes and the order of the shortcut list. Each test calls plain functions and compares exact
 * results, so a change to a limit shows up here as a number.
 */
import { expect, test } from 'vitest';
import { DEFAULT_HOTKEYS } from '#shared/actions/hotkeys';
import { formatTimecode } from '#shared/words';
import { offerActions } from '#window/input/dispatcher';
import { buildRows } from '#window/ui/keysCard/keyRows';
import { orderKeyRows } from '#window/ui/keysCard/keysOrder';
import { clampPanelSizes, clampTallPreviewW, clampWideTopH } from '#window/ui/layout/panelSizes';

test.each([
  ['that fit', { binW: 300, topH: 250 }, { binW: 300, topH: 250 }],
  ['too small', { binW: 10, topH: 10 }, { binW: 200, topH: 120 }],
  ['too large', { binW: 5000, topH: 5000 }, { binW: 679, topH: 736 }],
])('panel sizes %s', (_name, wanted, held) => {
  expect(clampPanelSizes(wanted, 1000, 1000, 64)).toEqual(held);
});

test('panels that nobody has dragged take what the timeline leaves over, within limits', () => {
  // With topH null the height is worked out from the window. It grows more slowly than the window
  // does: 800 pixels more give the panels only 136 more.
  const heights = [600, 800, 1400].map(
    (appH) => clampPanelSizes({ binW: 200, topH: null }, 1000, appH, 64).topH,
  );
  expect(heights).toEqual([210, 248, 346]);
});

test('the tall preview is never wider than its picture needs, nor than its neighbours allow', () => {
  // The first and fourth calls meet the same ceiling of 573, whether nothing or far too much is
  // asked for. 400 is kept, 10 is raised to 240, and a window 900 wide leaves only 377.
  const widths = [
    clampTallPreviewW(null, 2000, 1000),
    clampTallPreviewW(400, 2000, 1000),
    clampTallPreviewW(10, 2000, 1000),
    clampTallPreviewW(5000, 4000, 1000),
    clampTallPreviewW(null, 900, 1000),
  ];
  expect(widths).toEqual([573, 400, 240, 573, 377]);
});

test('the wide preview leaves room for the timeline and the inspector', () => {
  // 480 fits. 900 is cut to 686 by a height of 950, and to 392 in a narrow window although that
  // one is 2000 high. 10 is raised to 220.
  const heights = [
    clampWideTopH(480, 1680, 950, 200, 64),
    clampWideTopH(900, 3000, 950, 200, 64),
    clampWideTopH(900, 1200, 2000, 200, 64),
    clampWideTopH(10, 1680, 950, 200, 64),
  ];
  expect(heights).toEqual([480, 686, 392, 220]);
});

test.each([
  [0, 30, '00:00:00:00'],
  [61.5, 30, '00:01:01:15'],
  [360_000, 30, '100:00:00:00'],
  [0.999, 30, '00:00:01:00'],
  [1.001, 29.97, '00:00:01:00'],
])('%d s at %d frames a second reads %s', (sec, fps, text) => {
  // Frames are rounded before they are split up: 0.999 s at 30 is 29.97 frames, which become 30
  // and carry over into a full second.
  expect(formatTimecode(sec, fps)).toBe(text);
});

test('the shortcuts by key: Space, each letter with its modifiers after it, signs, names, the mouse', () => {
  offerActions(Object.fromEntries(Object.values(DEFAULT_HOTKEYS).map((id) => [id, () => {}])));
  const rows = buildRows('linux');
  // Each number is a row's place in the unsorted list, counted from 1. A shortcut added in the
  // middle shifts the numbers of those after it.
  const numbers = orderKeyRows(rows, 'key').map((row) => rows.indexOf(row) + 1);
  expect(numbers.join(' ')).toBe(
    '1 11 15 35 30 7 8 9 10 17 14 34 29 6 36 37 32 33 31 16 2 3 4 12 5 27 28 25 26 18 19 13 21 20 23 22 24 ' +
      '46 48 43 44 45 52 47 49 50 39 51 38 40 42 41',
  );
  expect(orderKeyRows(rows, 'task')).toEqual(rows);
});
