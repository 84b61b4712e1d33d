/*
 * Turns stored data of unknown shape into a tint track that the rest of the code can rely on.
 * Events without finite times are dropped, the others are completed and sorted by start, and one
 * pass then removes those that overlap.
 */
import { clampAmount } from '../amounts';
import { isRecord } from '../checks';
import { cleanColor } from '../colors';
import {
  neutralLook,
  TINT_AMOUNTS,
  TINT_LIMITS,
  type TintAmount,
  type TintEvent,
  type TintLook,
  type TintTrack,
} from '../types/tint';

export function tintEventEnd(event: TintEvent): number {
  return event.atSec + event.durSec;
}

export function sortTintEvents(events: TintEvent[]): void {
  events.sort((a, b) => a.atSec - b.atSec);
}

export function clampTintAmount(amount: TintAmount, value: number): number {
  // NaN and the infinities become 0, the neutral amount, before the limits are applied.
  return Number.isFinite(value) ? clampAmount(TINT_LIMITS[amount], value) : 0;
}

/** Whatever is stored, as a whole look within the limits. */
function cleanLook(stored: unknown): TintLook {
  const look = neutralLook();
  if (!isRecord(stored)) return look;
  for (const amount of TINT_AMOUNTS) {
    const value = stored[amount];
    if (typeof value === 'number') look[amount] = clampTintAmount(amount, value);
  }
  look.washColor = cleanColor(stored.washColor, look.washColor);
  look.fillColor = cleanColor(stored.fillColor, look.fillColor);
  return look;
}

/** Whatever is stored, as a track whose events are whole and never overlap; null for what is no track. */
export function cleanTintTrack(stored: unknown): TintTrack | null {
  if (!isRecord(stored)) return null;
  const events = cleanEvents(stored.events);
  // The pass below compares each event only with the last one kept, so it needs them in order of
  // start.
  sortTintEvents(events);
  const track: TintTrack = { enabled: stored.enabled !== false, base: cleanLook(stored.base), events: [] };
  let busyUntilSec = Number.NEGATIVE_INFINITY;
  for (const event of events) {
    // With events at 0 to 2, 1 to 3 and 2 to 4 seconds, the second is dropped and the third stays,
    // as a dropped event doesn't move busyUntilSec. The tolerance lets events touch despite
    // rounding.
    if (event.atSec < busyUntilSec - 1e-9) continue;
    track.events.push(event);
    busyUntilSec = tintEventEnd(event);
  }
  return track;
}

function cleanEvents(stored: unknown): TintEvent[] {
  const whole = (Array.isArray(stored) ? stored : []).filter(
    (event) => isRecord(event) && Number.isFinite(event.atSec) && Number.isFinite(event.durSec),
  );
  // Holds the stored ids of all events before any is made up, so a new id can't clash with that of
  // a later event.
  const taken = new Set<unknown>(whole.map(({ id }) => id));
  return whole.map((event, at) => ({
    id: typeof event.id === 'string' ? event.id : freeId(taken, at + 1),
    atSec: Math.max(0, event.atSec),
    durSec: Math.max(0.001, event.durSec),
    ease: event.ease === 'smooth' ? 'smooth' : 'linear',
    look: cleanLook(event.look),
  }));
}

function freeId(taken: Set<unknown>, number: number): string {
  const id = `tint-${number}`;
  if (taken.has(id)) return freeId(taken, number + 1);
  taken.add(id);
  return id;
}
