// Clips once changed their scale and position by keyframes, each a value at a moment with straight lines
// between them. Events say the same: where a value changes, for how long and to what.

import { isRecord } from '../checks';
import { blendNumbers, valueOnLine } from '../lines/valueLine';
import type { ClipEvent, ClipTransform } from '../types/project';

export interface TrackPoint {
  at: number;
  v: number;
}

export type Placement = Pick<ClipTransform, 'scale' | 'x' | 'y'>;

/** Keyframes closer together than this, in seconds, are one moment. */
const SAME_MOMENT_SEC = 0.0001;

/** The base takes over the values at the first keyframe, where the clip's picture started. */
export function keyframesToEvents(
  keys: unknown,
  base: Placement,
  newId: (count: number) => string,
): ClipEvent[] {
  const stored = (Array.isArray(keys) ? keys : []).filter(isPlacementKey);
  if (stored.length === 0) return [];
  stored.sort((a, b) => a.atSec - b.atSec);
  const track = (kind: string, field: keyof Placement): TrackPoint[] =>
    stored
      .filter((key) => key.kind === kind)
      .map(({ atSec, [field]: value }) => ({
        at: atSec,
        v: typeof value === 'number' ? value : base[field],
      }));
  const scale = track('scale', 'scale');
  const x = track('position', 'x');
  const y = track('position', 'y');
  const placementAt = (atSec: number): Placement => ({
    scale: valueAt(scale, atSec, base.scale),
    x: valueAt(x, atSec, base.x),
    y: valueAt(y, atSec, base.y),
  });

  const events: ClipEvent[] = [];
  let lastSec: number | undefined;
  let last: Placement | undefined;
  let first: Placement | undefined;
  for (const { atSec } of stored) {
    if (lastSec !== undefined && atSec - lastSec <= SAME_MOMENT_SEC) continue;
    const placement = placementAt(atSec);
    if (lastSec !== undefined && last && !samePlacement(last, placement)) {
      events.push({ id: newId(events.length), atSec: lastSec, durSec: atSec - lastSec, ...placement });
    }
    first ??= placement;
    last = placement;
    lastSec = atSec;
  }
  Object.assign(base, first);
  return events;
}

interface PlacementKey extends Record<string, unknown> {
  kind: 'scale' | 'position';
  atSec: number;
}

function isPlacementKey(key: unknown): key is PlacementKey {
  return isRecord(key) && (key.kind === 'scale' || key.kind === 'position') && typeof key.atSec === 'number';
}

function samePlacement(a: Placement, b: Placement): boolean {
  return [a.scale - b.scale, a.x - b.x, a.y - b.y].every((change) => Math.abs(change) < 1e-9);
}

/** Straight between the points, level before and after them. */
export function valueAt(track: readonly TrackPoint[], at: number, fallback: number): number {
  if (track.length === 0) return fallback;
  const line = track.map((point) => ({ atSec: point.at, value: point.v }));
  return valueOnLine(line, at, blendNumbers);
}
