import type { TimeChange } from './timeChange';

/** A time of the window's own. */
export interface HeldTime {
  readonly sec: number;
  /** The track with the picture that it stands on; undefined after the last one, null where that picture goes. */
  readonly trackId: string | undefined | null;
}

/** An edit that changed time, and where the window's own times lay before and after it. */
interface TimeStep {
  readonly time: TimeChange;
  readonly fromSec: readonly number[];
  readonly toSec: readonly number[];
}

/** Where the flags and the ghost go as one undo step is undone or done again. */
export class StepMarks {
  /** By what held the times: of a drag only the last move counts. */
  readonly #steps = new Map<object, TimeStep>();

  note(holder: object, step: TimeStep): void {
    this.#steps.set(holder, step);
  }

  /** Where these times lie once the step is undone. */
  undone(times: readonly HeldTime[]): HeldTime[] {
    return [...this.#steps.values()].reduceRight(
      (held, { time, fromSec, toSec }) =>
        alongWith(held, toSec, fromSec, (sec, trackId) => time.timeBefore(sec, trackId)),
      [...times],
    );
  }

  /** Where these times lie once the step is done again. */
  redone(times: readonly HeldTime[]): HeldTime[] {
    return [...this.#steps.values()].reduce(
      (held, { time, fromSec, toSec }) =>
        alongWith(held, fromSec, toSec, (sec, trackId) => time.timeAfter(sec, trackId)),
      [...times],
    );
  }
}

/**
 * Times that the edit moved are put where it had them: in a stretch that was taken out all moments became one. Those
 * set since go with their picture.
 */
function alongWith(
  held: readonly HeldTime[],
  knownSec: readonly number[],
  placesSec: readonly number[],
  moved: (sec: number, trackId: string | undefined) => number,
): HeldTime[] {
  const places = new Map(knownSec.entries());
  return held.map(({ sec, trackId }) => {
    const [place] = [...places].find(([, knownAtSec]) => knownAtSec === sec) ?? [];
    if (place === undefined) return { sec: moved(sec, trackId ?? undefined), trackId };
    places.delete(place);
    return { sec: placesSec[place] as number, trackId };
  });
}
