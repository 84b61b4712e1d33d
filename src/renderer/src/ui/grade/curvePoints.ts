import { clamp01 } from '#shared/easing';
import { type CurvePoint, MIN_CURVE_GAP } from '#shared/types/grade';

/** The size of a curve's drawing, in layout pixels. */
export interface WellSize {
  readonly width: number;
  readonly height: number;
}

/** Free on every side, so that points on the edge can be seen and taken. */
const INSET = 6;
/** How near to a point a press takes it. */
const HIT_PX = 9;
/** How far out of the well a point is dragged to be taken off. */
const OFF_PX = 22;

export function toPx({ width, height }: WellSize, { x, y }: CurvePoint): CurvePoint {
  return { x: INSET + x * (width - 2 * INSET), y: INSET + (1 - y) * (height - 2 * INSET) };
}

/** The point of a curve at a place in the well; outside the curve's square it lies outside 0 to 1. */
export function fromPx({ width, height }: WellSize, x: number, y: number): CurvePoint {
  return { x: (x - INSET) / (width - 2 * INSET), y: 1 - (y - INSET) / (height - 2 * INSET) };
}

/** The nearest point within reach, of two as near the later one; else -1. */
export function hitPoint(size: WellSize, points: readonly CurvePoint[], x: number, y: number): number {
  const distances = points.map((point) => {
    const place = toPx(size, point);
    return Math.hypot(place.x - x, place.y - y);
  });
  const nearest = Math.min(...distances);
  return nearest <= HIT_PX ? distances.lastIndexOf(nearest) : -1;
}

export function isOffWell({ width, height }: WellSize, x: number, y: number): boolean {
  return x < -OFF_PX || x > width + OFF_PX || y < -OFF_PX || y > height + OFF_PX;
}

export function isMiddlePoint(points: readonly CurvePoint[], at: number): boolean {
  return at > 0 && at < points.length - 1;
}

/** The points with a new one, and where it is among them; null where another is too close. */
export function addedPoint(
  points: readonly CurvePoint[],
  place: CurvePoint,
): { points: CurvePoint[]; at: number } | null {
  const point = { x: within(MIN_CURVE_GAP, place.x, 1 - MIN_CURVE_GAP), y: clamp01(place.y) };
  const isTooClose = points.some(({ x }) => Math.abs(x - point.x) < MIN_CURVE_GAP - 1e-9);
  if (isTooClose) return null;
  const added = [...points, point].sort((a, b) => a.x - b.x);
  return { points: added, at: added.indexOf(point) };
}

/** The first and the last point move up and down only, those between them stay between their neighbours. */
export function movedPoint(points: readonly CurvePoint[], at: number, to: CurvePoint): CurvePoint[] {
  const [before, point, after] = [points[at - 1], points[at], points[at + 1]];
  if (!point) return [...points];
  const x = before && after ? within(before.x + MIN_CURVE_GAP, to.x, after.x - MIN_CURVE_GAP) : point.x;
  return points.with(at, { x, y: clamp01(to.y) });
}

export function within(min: number, value: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}
