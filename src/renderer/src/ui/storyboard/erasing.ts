import type { StoryboardPicture, StoryboardStroke } from '#shared/types/storyboard';

/** How far from its middle the eraser works: in canvas pixels, and on a small page in screen pixels. */
const ERASER_RADIUS = 14;

export function eraserReach(scale: number): number {
  return ERASER_RADIUS / Math.min(1, 2 * scale);
}

/** Whether any of the line lies within `reach` of the point, from its middle. */
export function strokeNear({ points }: StoryboardStroke, x: number, y: number, reach: number): boolean {
  if (points.length === 2) return segmentDistance(...at(points, 0), ...at(points, 0), x, y) <= reach;
  for (let end = 2; end < points.length; end += 2) {
    if (segmentDistance(...at(points, end - 2), ...at(points, end), x, y) <= reach) return true;
  }
  return false;
}

function segmentDistance(ax: number, ay: number, bx: number, by: number, x: number, y: number): number {
  const [dx, dy] = [bx - ax, by - ay];
  const along = ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1);
  const foot = Math.min(1, Math.max(0, along));
  return Math.hypot(x - ax - foot * dx, y - ay - foot * dy);
}

/** The topmost picture there. */
export function pictureAt(
  pictures: readonly StoryboardPicture[],
  atX: number,
  atY: number,
): StoryboardPicture | undefined {
  return pictures.findLast(({ x, y, w, h }) => atX >= x && atX <= x + w && atY >= y && atY <= y + h);
}

function at(points: readonly number[], index: number): [number, number] {
  return [points[index] as number, points[index + 1] as number];
}
