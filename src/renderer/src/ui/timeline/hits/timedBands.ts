// Timed events show as bands: on clips, and on the tint strip. Where a band is taken is the same everywhere.

export interface TimedEvent {
  readonly id: string;
  readonly atSec: number;
  readonly durSec: number;
}

export type BandPart = 'start' | 'end' | 'body';

export interface BandHit<Event extends TimedEvent> {
  readonly event: Event;
  readonly part: BandPart;
}

const MIN_BAND_PX = 3;
const EDGE_GRAB_PX = 5;
/** A band narrower than this offers only its end and its body. */
const NARROW_PX = 12;

/** The band's left and right end; `toX` turns the events' own time into pixels. */
export function bandSpan(event: TimedEvent, toX: (sec: number) => number): { x0: number; x1: number } {
  const x0 = toX(event.atSec);
  return { x0, x1: Math.max(x0 + MIN_BAND_PX, toX(event.atSec + event.durSec)) };
}

/** Where bands touch, the later event is taken. */
export function bandAt<Event extends TimedEvent>(
  events: readonly Event[],
  x: number,
  toX: (sec: number) => number,
): BandHit<Event> | null {
  for (const event of events.toSorted((a, b) => b.atSec - a.atSec)) {
    const part = partAt(x, bandSpan(event, toX));
    if (part) return { event, part };
  }
  return null;
}

function partAt(x: number, { x0, x1 }: { x0: number; x1: number }): BandPart | null {
  if (x < x0 - EDGE_GRAB_PX || x > x1 + EDGE_GRAB_PX) return null;
  if (x1 - x0 < NARROW_PX) {
    if (x >= x1 - 1) return 'end';
    return x >= x0 - 2 ? 'body' : null;
  }
  if (Math.abs(x - x1) <= EDGE_GRAB_PX) return 'end';
  return Math.abs(x - x0) <= EDGE_GRAB_PX ? 'start' : 'body';
}
