/*
 * Checks which point an edge snaps to, and which points are on offer. The first half feeds
 * findSnap hand-made points, the second collects them from a store.
 */
import { expect, test } from 'vitest';
import { collectSnapPoints, findSnap } from '#window/ui/timeline/tools/snapping';
import { aClip } from '../support/documents';
import { newEditor } from '../support/editor';

/**
 * The rank keeps the place in the list after sorting by time, so that ties can go to the later
 * point.
 */
const pointsAt = (...secs: number[]) =>
  secs.map((sec, rank) => ({ sec, rank })).sort((a, b) => a.sec - b.sec);

// In floating point 4 - 3.9 is slightly more than 0.1, so the reach needs a little tolerance, and
// so do the ties.
test.each([
  { what: 'a near point is taken', edges: [4.91], points: [0, 5], to: 5 },
  { what: 'a point exactly at the reach too', edges: [3.9], points: [4], to: 4 },
  { what: 'one further away is not', edges: [4.89], points: [5], to: undefined },
  { what: 'of two points as near, the later in the list', edges: [2], points: [2.05, 1.95], to: 1.95 },
  { what: 'also when the same time is listed before', edges: [2], points: [2.05, 1.95, 2.05], to: 2.05 },
  { what: 'of two edges as near, the later one', edges: [1.05, 7.95], points: [8, 1], to: 8 },
  { what: 'the nearer edge before the later one', edges: [1.04, 7.95], points: [8, 1], to: 1 },
])('$what', ({ edges, points, to }) => {
  expect(findSnap(edges, pointsAt(...points), 0.1)?.snappedTo).toBe(to);
});

// The moving clip at 50 gives no points; the other gives 20 and 24.
test('edges snap to the start, the playhead, markers and all clips that stay', () => {
  const { store } = newEditor();
  store.project.clips.push(
    aClip({ id: 'moving', timelineStartSec: 50 }),
    aClip({ timelineStartSec: 20, sourceOutSec: 4 }),
  );
  store.project.markers.push({ id: 'm', atSec: 9, name: '' });
  store.setPlayhead(3);
  store.notify();
  const points = collectSnapPoints(store, ['moving']);
  expect(points.map(({ sec }) => sec)).toEqual([0, 3, 9, 20, 24]);
});
