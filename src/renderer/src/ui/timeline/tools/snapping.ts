import { cutWithin } from '../../../state/ops/clips/cutPoints';
import type { ProjectStore } from '../../../state/projectStore';
import { TimelineLayout } from '../layout';
import type { TimelineContext } from './tool';

/** How near to a cut a click has to be. */
const CUT_REACH_PX = 5;
/** Keeps the rounding of times from telling apart what is equally far. */
const HAIR_SEC = 1e-9;

/** A time that dragged edges jump to. */
export interface SnapPoint {
  readonly sec: number;
  /** Of two equally near points the one with the higher rank is taken. */
  readonly rank: number;
}

export interface Snap {
  /** To be added to the moving edges. */
  readonly offset: number;
  readonly snappedTo: number;
}

/** The start, the playhead, the markers and the ends of all other clips, in the order of time. */
export function collectSnapPoints(store: ProjectStore, excludeIds: Iterable<string>): SnapPoint[] {
  const excluded = new Set(excludeIds);
  const index = store.index();
  const secs = [0, store.playheadSec, ...store.project.markers.map(({ atSec }) => atSec)];
  for (const clip of store.project.clips) {
    if (!excluded.has(clip.id)) secs.push(clip.timelineStartSec, index.endSec(clip));
  }
  return secs.map((sec, rank) => ({ sec, rank })).sort((a, b) => a.sec - b.sec || a.rank - b.rank);
}

/** The nearest pair of an edge and a point within the threshold; of equally near ones that of the later edge. */
export function findSnap(
  movingEdges: readonly number[],
  points: readonly SnapPoint[],
  thresholdSec: number,
): Snap | null {
  let nearest: Snap | null = null;
  let nearestSec = thresholdSec;
  for (const edge of movingEdges) {
    const point = nearestPoint(points, edge);
    if (!point) continue;
    const distanceSec = Math.abs(point.sec - edge);
    if (distanceSec > nearestSec + HAIR_SEC) continue;
    nearestSec = distanceSec;
    nearest = { offset: point.sec - edge, snappedTo: point.sec };
  }
  return nearest;
}

function nearestPoint(points: readonly SnapPoint[], sec: number): SnapPoint | undefined {
  let low = 0;
  let high = points.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((points[middle] as SnapPoint).sec <= sec) low = middle + 1;
    else high = middle;
  }
  const before = points[low - 1];
  const after = lastAt(points, low);
  if (!before || !after) return before ?? after;
  const furtherSec = after.sec - sec - (sec - before.sec);
  if (Math.abs(furtherSec) <= HAIR_SEC) return after.rank > before.rank ? after : before;
  return furtherSec < 0 ? after : before;
}

/** Of the points at the same time the last one, which has the highest rank. */
function lastAt(points: readonly SnapPoint[], from: number): SnapPoint | undefined {
  let at = from;
  while (points[at + 1] && points[at + 1]?.sec === points[at]?.sec) at += 1;
  return points[at];
}

/** The same pull on screen at every zoom; none while snapping is off. */
export function snapOnScreen(
  { store, viewport }: Pick<TimelineContext, 'store' | 'viewport'>,
  movingEdges: readonly number[],
  points: readonly SnapPoint[],
): Snap | null {
  if (!store.settings.snapping) return null;
  return findSnap(movingEdges, points, TimelineLayout.snapPx / viewport.pixelsPerSecond);
}

/** What a click that means a time finds. */
export function cutNear(
  { store, viewport }: Pick<TimelineContext, 'store' | 'viewport'>,
  sec: number,
): number {
  if (!store.settings.snapping) return sec;
  return cutWithin(store.project, sec, CUT_REACH_PX / viewport.pixelsPerSecond);
}

/** Where one dragged edge goes: to a point nearby, shown by the snap line, or else to the nearest frame. */
export function snapEdge(timeline: TimelineContext, edgeSec: number, points: readonly SnapPoint[]): number {
  const snap = snapOnScreen(timeline, [edgeSec], points);
  timeline.overlay.snapLineSec = snap?.snappedTo ?? null;
  if (snap) return snap.snappedTo;
  // How far the pointer is before the start counts: there are no frames there to round to.
  return edgeSec < 0 ? edgeSec : timeline.store.snapToFrame(edgeSec);
}
