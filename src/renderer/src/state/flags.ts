import type { TimeRange } from '#shared/project/time';

// Up to two times that the user drops while watching, to play or delete what lies between. They belong to the
// window: never saved, never undone. Whoever changes them notifies the store.

let flags: readonly number[] = [];

/** In the order they were set. */
export function currentFlags(): readonly number[] {
  return flags;
}

export function setFlags(times: readonly number[]): void {
  flags = [...times];
}

export function hasFlags(): boolean {
  return flags.length > 0;
}

/** The area between two flags that lie more than the tolerance apart. */
export function flagRange(times: readonly number[], toleranceSec: number): TimeRange | null {
  const [a, b] = times;
  if (times.length !== 2 || a === undefined || b === undefined) return null;
  if (Math.abs(a - b) <= toleranceSec) return null;
  return { startSec: Math.min(a, b), endSec: Math.max(a, b) };
}

export function currentFlagRange(toleranceSec: number): TimeRange | null {
  return flagRange(flags, toleranceSec);
}
