/*
 * Checks the arithmetic of the timeline view on plain numbers, without a window: row heights and
 * positions, following and paging, fitting a range, the scrollbar, edge scrolling and ruler
 * labels. Rows and positions are in pixels and times in seconds, with pixelsPerSecond between
 * them.
 */
import { expect, test } from 'vitest';
import { rulerLabel } from '#window/ui/timeline/drawing/ruler';
import {
  newTrackRowAtY,
  setTrackHeight,
  syncEmptyTracks,
  type TimelineViewport,
  totalTracksHeight,
  trackHeightOf,
  trackIndexAtY,
  trackTop,
} from '#window/ui/timeline/layout';
import {
  followScrollX,
  pageJump,
  pickTickStep,
  rangeWellInView,
  viewForRange,
} from '#window/ui/timeline/navigation';
import { maxScrollX, secPerThumbPx, thumbRect } from '#window/ui/timeline/scrollbarGeometry';
import { edgeScrollSpeed } from '#window/ui/timeline/tools/edgeScroll';
import { newEditor } from '../support/editor';

function aViewport(changes: Partial<TimelineViewport> = {}): TimelineViewport {
  return {
    scrollX: 0,
    scrollY: 0,
    pixelsPerSecond: 80,
    newTrackRows: true,
    defaultTrackHeight: 168,
    emptyTracks: new Set(),
    ...changes,
  };
}

// Six empty rows of 42 px with a gap of 2 make 264. The height set while v1 is empty is rounded
// and kept, but shows only once a clip is there.
test('a new project shows six thin rows, and a row opens to its old height when a clip lands on it', () => {
  const edit = newEditor();
  const vp = aViewport();
  const sync = () => syncEmptyTracks(edit.store.project.tracks, edit.store, vp);
  sync();
  expect(totalTracksHeight(edit.store.project.tracks, vp)).toBe(264);
  setTrackHeight('v1', 200.4, vp);
  expect(trackHeightOf('v1', vp)).toBe(42);
  edit.insert('film', 4, 0, 'v1');
  sync();
  expect(trackHeightOf('v1', vp)).toBe(200);
});

// The first row starts at 26 + 32 + 44 = 102, and the next at 102 + 168 + 2 = 272. The 44 px from
// 58 on offer a new video track.
test('the rows lie below the strips, and what is below them makes a new sound track', () => {
  const { tracks } = newEditor().store.project;
  const vp = aViewport({ captionRow: 32 });
  expect(trackTop(tracks, 0, vp)).toBe(102);
  expect([57, 58, 101, 102, 271, 272].map((y) => trackIndexAtY(y, tracks, vp))).toEqual([
    -1, -1, -1, 0, 0, 1,
  ]);
  expect([57, 58, 102, 5000].map((y) => newTrackRowAtY(y, tracks, vp))).toEqual([
    null,
    'video',
    null,
    'audio',
  ]);
});

test('a playhead that leaves the view brings it along, one that is in view does not', () => {
  expect(followScrollX(5, 0, 10, 0.5)).toBeNull();
  expect(followScrollX(10.1, 0, 10, 0.5)).toBeCloseTo(9.6);
  expect(followScrollX(9.9, 10, 10, 0.5)).toBeCloseTo(0.4);
  expect(followScrollX(0.2, 5, 10, 0.5)).toBe(0);
});

test('paging moves by the visible width and stops at both ends', () => {
  expect(pageJump(12, 10, 20, 100, true)).toEqual({ playheadSec: 32, scrollX: 30 });
  expect(pageJump(52, 50, 20, 100, false)).toEqual({ playheadSec: 32, scrollX: 30 });
  expect(pageJump(15, 10, 20, 100, false)).toEqual({ playheadSec: 0, scrollX: 0 });
  expect(pageJump(90, 85, 20, 100, true)).toEqual({ playheadSec: 100, scrollX: 85 });
  // The playhead stops at the end, 90, and the view at 72, which leaves the end 18 s into the 20 s
  // shown.
  expect(pageJump(75, 60, 20, 90, true)).toEqual({ playheadSec: 90, scrollX: 72 });
});

test('a range is shown with room around it, unless it already has that', () => {
  const view = { scrollX: 0, pixelsPerSecond: 100 };
  const shows = (startSec: number, endSec: number) => rangeWellInView(startSec, endSec, view, 1000);
  expect([shows(4, 6), shows(8.5, 1.5), shows(1, 6), shows(4, 9)]).toEqual([true, true, false, false]);
  // 1300 px at 100 px a second show 13 s: the range of 10 and 1.5 on either side. An empty range
  // gets the largest zoom and is centred.
  expect(viewForRange(10, 20, 1300, 0.1, 1500)).toEqual({ pixelsPerSecond: 100, scrollX: 8.5 });
  expect(viewForRange(5, 5, 1500, 0.1, 1500)).toEqual({ pixelsPerSecond: 1500, scrollX: 4.5 });
});

// 100 s and half a view of 20 make 110 s, so the thumb is 20 / 110 * 880 = 160 px and has 720 px
// to travel over 90 s. When everything fits there is no travel, and the answer is 0 rather than a
// division by zero.
test('the scrollbar reaches half a view past the edit, and its thumb stays large enough to grab', () => {
  expect([maxScrollX(100, 20), maxScrollX(0, 20)]).toEqual([90, 0]);
  expect(thumbRect(0, 20, 100, 120, 880)).toEqual({ x: 120, width: 160 });
  expect(thumbRect(90, 20, 100, 120, 880)).toEqual({ x: 840, width: 160 });
  expect(secPerThumbPx(0, 20, 100, 880) * 720).toBeCloseTo(90);
  expect([thumbRect(0, 50, 10, 120, 880).width, secPerThumbPx(0, 50, 10, 880)]).toEqual([880, 0]);
  expect(thumbRect(0, 5, 3600, 120, 880).width).toBe(28);
});

// Scrolling begins 16 px inside either end, at 240 and 18 more per pixel: 985 is 1 px in and gives
// 258. It is capped at 6000.
test('a drag near the ends of the lanes scrolls, faster further out', () => {
  const speeds = [500, 136, 985, 1100, 50, -200].map((x) => edgeScrollSpeed(x, 120, 1000));
  expect(speeds).toEqual([0, 0, 258, 2328, -1788, -6000]);
});

// Minutes are not folded into hours, so 4500 s reads 75:00.
test.each([
  [80, 5, '0:05'],
  [300, 0.25, '0:00.25'],
  [1, 240, '4:00'],
  [80, 4500, '75:00'],
])('at %d pixels a second the ruler labels %d s as %s', (pixelsPerSecond, sec, label) => {
  expect(rulerLabel(sec, pickTickStep(pixelsPerSecond))).toBe(label);
});
