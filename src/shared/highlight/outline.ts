// The outline of a highlight's target: points at even distances, from the top centre and on clockwise. Places on
// it are told in laps.

import type { HighlightShape } from '../types/highlight';

export interface OutlinePoint {
  readonly x: number;
  readonly y: number;
}

/**
 * A closed line: the last point joins the first, which is not repeated.
 */
export type Outline = readonly OutlinePoint[];

const OVAL_POINTS = 720;
const CORNER_POINTS = 25;
/** The radius of the corners, as a share of the box's smaller side. */
const CORNER_SHARE = 0.18;

export function outline(
  shape: HighlightShape,
  centerX: number,
  centerY: number,
  width: number,
  height: number,
  count = 160,
): Outline {
  // The shapes are built around 0, 0 and moved to their centre here.
  const around = (points: OutlinePoint[]) => points.map(({ x, y }) => ({ x: centerX + x, y: centerY + y }));
  const fine = shape === 'oval' ? oval(width / 2, height / 2) : box(width / 2, height / 2);
  return resampleClosed(around(fine), Math.max(8, count));
}

function oval(radiusX: number, radiusY: number): OutlinePoint[] {
  // Y grows downwards, so -90 degrees is the top and rising angles run clockwise. The extra point
  // falls on the first one and is cut off.
  return arc(0, 0, radiusX, radiusY, -90, 360, OVAL_POINTS + 1).slice(0, -1);
}

function box(halfW: number, halfH: number): OutlinePoint[] {
  // A box of 200 by 100 gets a radius of 18. The outer limit keeps it from going below 0.
  const radius = Math.max(0, Math.min(CORNER_SHARE * 2 * Math.min(halfW, halfH), halfW, halfH));
  const [x, y] = [halfW - radius, halfH - radius];
  const corner = (centerX: number, centerY: number, fromDeg: number) =>
    arc(centerX, centerY, radius, radius, fromDeg, 90, CORNER_POINTS);
  // Starts at the top centre, as the oval does, so that lap 0 is the same place on both. The
  // straight sides come from joining the end of one corner to the start of the next.
  return [
    { x: 0, y: -halfH },
    ...corner(x, -y, -90),
    ...corner(x, y, 0),
    ...corner(-x, y, 90),
    ...corner(-x, -y, 180),
  ];
}

function arc(
  centerX: number,
  centerY: number,
  radiusX: number,
  radiusY: number,
  fromDeg: number,
  turnDeg: number,
  count: number,
): OutlinePoint[] {
  return Array.from({ length: count }, (_, at) => {
    // Dividing by count - 1 puts a point on both ends of the arc, so count must be at least 2.
    const angle = ((fromDeg + (turnDeg * at) / (count - 1)) * Math.PI) / 180;
    return { x: centerX + radiusX * Math.cos(angle), y: centerY + radiusY * Math.sin(angle) };
  });
}

/** The closed line through the points, as this many points at even distances along it. */
function resampleClosed(points: Outline, count: number): OutlinePoint[] {
  const first = points[0] ?? { x: 0, y: 0 };
  const closed = [...points, first];
  // The distance along the line from the start to each point of `closed`.
  const reached = [0];
  for (let at = 1; at < closed.length; at += 1) {
    const [a, b] = [closed[at - 1] ?? first, closed[at] ?? first];
    reached.push((reached[at - 1] ?? 0) + Math.hypot(b.x - a.x, b.y - a.y));
  }
  const total = reached.at(-1) ?? 0;
  // A shape without size has no length to share out, so its points all coincide.
  if (total <= 1e-9) return Array.from({ length: count }, () => first);
  let at = 0;
  return Array.from({ length: count }, (_, index) => {
    // Divided by count, not count - 1: the last point stops one step short of the first.
    const distance = (total * index) / count;
    // Distances only rise, so `at` never has to go back and one pass over the line is enough.
    while ((reached[at + 1] ?? total) < distance) at += 1;
    const from = reached[at] ?? 0;
    const length = (reached[at + 1] ?? total) - from;
    // Points that coincide, as in a corner of radius 0, would otherwise divide by 0.
    return between(closed[at] ?? first, closed[at + 1] ?? first, length > 0 ? (distance - from) / length : 0);
  });
}

export function pointAt(points: Outline, laps: number): OutlinePoint {
  // Whole laps drop out, also below 0: with 160 points, -0.25 laps is place 120.
  const place = (laps - Math.floor(laps)) * points.length;
  const at = Math.floor(place);
  // Rounding can bring the place up to the full length, which wraps to the first point.
  const from = points[at % points.length];
  const to = points[(at + 1) % points.length];
  return from && to ? between(from, to, place - at) : { x: 0, y: 0 };
}

/** The points of the open line from one place to a later one. */
export function stretchOf(points: Outline, fromLaps: number, toLaps: number): OutlinePoint[] {
  const count = points.length;
  const stretch = [pointAt(points, fromLaps)];
  // Takes the points strictly between the ends, which are added by themselves. With 160 points,
  // -0.01 to 0.02 laps covers -1 to 3.
  for (let at = Math.floor(fromLaps * count) + 1; at < Math.ceil(toLaps * count); at += 1) {
    // The remainder of a negative number is negative, hence the second one: -1 becomes 159.
    const point = points[((at % count) + count) % count];
    if (point) stretch.push(point);
  }
  return [...stretch, pointAt(points, toLaps)];
}

function between(from: OutlinePoint, to: OutlinePoint, share: number): OutlinePoint {
  return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
}
