import { halfFrame, type TimeRange } from '#shared/project/time';
import type { DocumentStore } from './documentStore';

/** The area between two flags that lie more than the tolerance apart. */
export function flagRange(times: readonly number[], toleranceSec: number): TimeRange | null {
  const [a, b] = times;
  if (times.length !== 2 || a === undefined || b === undefined) return null;
  if (Math.abs(a - b) <= toleranceSec) return null;
  return { startSec: Math.min(a, b), endSec: Math.max(a, b) };
}

export function flaggedArea({ view, project }: DocumentStore): TimeRange | null {
  return flagRange(view.flags, halfFrame(project.canvas.fps));
}
