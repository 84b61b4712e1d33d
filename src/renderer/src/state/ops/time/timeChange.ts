import type { TimeRange } from '#shared/project/time';
import { TIME_EPS } from '#shared/types/project';

/** A stretch of the timeline that lasts longer or shorter than it did. All that comes after it moves by as much. */
export interface Stretch extends TimeRange {
  /** How much longer; below 0 when it got shorter. */
  readonly bySec: number;
  /** Where its moments lie now, unless all of it spread or closed up evenly. */
  readonly inside?: ((sec: number) => number) | undefined;
  /** The only tracks that it is on; without them it is a stretch of the whole edit. */
  readonly trackIds?: ReadonlySet<string> | undefined;
}

/** Where the moments of the timeline lie after an edit that opened or closed time. */
export class TimeChange {
  readonly stretches: readonly Stretch[];
  /** A gap was to be closed, but the partners of what follows it have no room to come along. */
  readonly gapStays: boolean;

  constructor(stretches: readonly Stretch[], gapStays = false) {
    this.stretches = stretches;
    this.gapStays = gapStays;
  }

  /** With a track, for what goes along with its clips. */
  timeAfter(sec: number, trackId?: string): number {
    let afterSec = sec;
    for (const stretch of this.stretches) {
      const { trackIds } = stretch;
      if (!trackIds || (trackId !== undefined && trackIds.has(trackId))) afterSec += movedBy(stretch, sec);
    }
    return Math.max(0, afterSec);
  }

  /** The moment that came to lie there; where a stretch was taken out, the one after it. */
  timeBefore(sec: number, trackId?: string): number {
    const mostSec = this.stretches.reduce((sum, { bySec }) => sum + Math.abs(bySec), 0);
    let [fromSec, toSec] = [Math.max(0, sec - mostSec), sec + mostSec];
    for (let step = 0; step < HALVINGS && fromSec < toSec; step += 1) {
      const middleSec = (fromSec + toSec) / 2;
      if (this.timeAfter(middleSec, trackId) <= sec + TIME_EPS) fromSec = middleSec;
      else toSec = middleSec;
    }
    return toSec;
  }
}

/** Enough to find a moment of any edit to a fraction of a frame. */
const HALVINGS = 40;

/** What an edit answers, with what it did to time. */
export interface Retimed<Result> {
  readonly result: Result;
  readonly time: TimeChange;
}

function movedBy({ startSec, endSec, bySec, inside }: Stretch, sec: number): number {
  if (sec >= endSec) return bySec;
  if (sec <= startSec) return 0;
  return inside ? inside(sec) - sec : (bySec * (sec - startSec)) / (endSec - startSec);
}
