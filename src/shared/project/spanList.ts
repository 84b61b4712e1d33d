import { countBelow } from '../sorted';

interface Span {
  readonly startSec: number;
  readonly endSec: number;
}

/** Finds what lies in a stretch of time without looking at the rest. */
export class SpanList<T extends Span> {
  readonly #byStart: readonly T[];
  /** The latest end up to each span: a long one may reach past the next. */
  readonly #reachesSec: Float64Array;

  constructor(sortedByStart: readonly T[]) {
    this.#byStart = sortedByStart;
    this.#reachesSec = new Float64Array(sortedByStart.length);
    let reachSec = Number.NEGATIVE_INFINITY;
    for (const [at, { endSec }] of sortedByStart.entries()) {
      reachSec = Math.max(reachSec, endSec);
      this.#reachesSec[at] = reachSec;
    }
  }

  /** The spans that touch the stretch, sorted by start. */
  between(startSec: number, endSec: number): T[] {
    const found: T[] = [];
    for (let at = countBelow(this.#reachesSec, startSec); at < this.#byStart.length; at += 1) {
      const span = this.#byStart[at] as T;
      if (span.startSec > endSec) break;
      if (span.endSec >= startSec) found.push(span);
    }
    return found;
  }
}
