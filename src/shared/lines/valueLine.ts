// A value that events change over time: it holds until an event starts, glides to the event's value over
// the event's length, and holds again.

export interface LinePoint<T> {
  /** An offset from the clip's start in timeline seconds. */
  atSec: number;
  value: T;
}

interface Timed {
  atSec: number;
  durSec: number;
}

/**
 * Two points for each event that changes the value, or null when none does. Without a value of its own the
 * line holds the first event's value from the start.
 */
export function valueLine<E extends Timed, T>(
  events: readonly E[],
  valueIn: (event: E) => T | undefined,
  own: T | undefined,
): LinePoint<T>[] | null {
  const changes: { event: E; value: T }[] = [];
  for (const event of events) {
    const value = valueIn(event);
    if (value !== undefined) changes.push({ event, value });
  }
  if (changes.length === 0) return null;
  changes.sort((a, b) => a.event.atSec - b.event.atSec);

  const points: LinePoint<T>[] = [];
  let held = own;
  let busyUntilSec = Number.NEGATIVE_INFINITY;
  for (const { event, value } of changes) {
    const startSec = Math.max(event.atSec, busyUntilSec);
    const endSec = Math.max(startSec, startSec + event.durSec);
    points.push({ atSec: startSec, value: held ?? value }, { atSec: endSec, value });
    held = value;
    busyUntilSec = event.atSec + event.durSec;
  }
  return points;
}

/** The line holds before its first point and after its last. It has at least one point. */
export function valueOnLine<T>(
  points: readonly LinePoint<T>[],
  atSec: number,
  blend: (from: T, to: T, fraction: number) => T,
): T {
  const first = points[0] as LinePoint<T>;
  const last = points[points.length - 1] as LinePoint<T>;
  if (atSec <= first.atSec) return first.value;
  if (atSec >= last.atSec) return last.value;
  let from = first;
  for (const to of points) {
    if (atSec <= to.atSec) {
      return blend(from.value, to.value, (atSec - from.atSec) / (to.atSec - from.atSec));
    }
    from = to;
  }
  return last.value;
}

export function blendNumbers(from: number, to: number, fraction: number): number {
  return from + (to - from) * fraction;
}
