// What a key does beyond single colours: it looks at the pixels around each one. Its distances are pixels of the file.

import { clampAmount } from '../amounts';
import { type ChromaKey, KEY_LIMITS, type KeyAmount } from '../types/key';

export interface KeyEdge {
  /** How far what is kept loses at its edge. A smaller picture loses parts of a pixel. */
  readonly choke: number;
  /** How far around a pixel all has to be kept for that pixel to show as shot; 0 when none does. */
  readonly ring: number;
}

export type RingOffset = readonly [right: number, down: number];

/** Directions in which the ring is looked at. */
export const CORE_DIRECTIONS = 24;

/** Null when each colour goes or stays by itself. `scale` is the size of the picture that is keyed beside the file's. */
export function keyEdgeOf(key: ChromaKey, scale = 1): KeyEdge | null {
  const amount = (name: KeyAmount) => Math.round(clampAmount(KEY_LIMITS[name], key[name])) * scale;
  const choke = amount('choke');
  const core = amount('core');
  return choke || core ? { choke, ring: core && Math.max(1, Math.round(choke + core)) } : null;
}

/** The whole pixels on a ring, each once; the same on all four sides. */
export function ringOffsets(radius: number, directions = CORE_DIRECTIONS): RingOffset[] {
  const offsets = new Map<string, RingOffset>();
  for (let at = 0; at < directions; at++) {
    const angle = (2 * Math.PI * at) / directions;
    const offset: RingOffset = [
      awayFromZero(radius * Math.cos(angle)),
      awayFromZero(radius * Math.sin(angle)),
    ];
    if (offset[0] !== 0 || offset[1] !== 0) offsets.set(offset.join(), offset);
  }
  return [...offsets.values()];
}

/**
 * How far copies of a line lie apart that are joined one after the other, so that each place in the end has met the
 * `length` places from it on: one, then two, then four.
 */
export function shiftsAlong(length: number): number[] {
  const shifts: number[] = [];
  let met = 1;
  for (; met * 2 <= length; met *= 2) shifts.push(met);
  return met < length ? [...shifts, length - met] : shifts;
}

/** Halves are rounded away from 0, and what is a half but for the last digits counts as one. */
function awayFromZero(value: number): number {
  const size = Math.round(Math.round(Math.abs(value) * 1e9) / 1e9);
  return value < 0 && size > 0 ? -size : size;
}
