import { availableParallelism } from 'node:os';

/**
 * When a program starts. "now": at once, for jobs that run one at a time by themselves and for programs that
 * stay. "aside": the same, but it gives way to whatever else the machine does. "soon": short ones that somebody waits
 * for. "later": long ones by the dozen, such as a picture of each file's sound, which give way, too.
 */
export type Urgency = 'now' | 'aside' | 'soon' | 'later';

const CORES = Math.max(2, availableParallelism());
/** For a long program that could use them all: the next one needs not wait for it, and memory is left. */
export const HALF_THE_CORES = Math.floor(CORES / 2);

interface Waiting {
  readonly urgency: Urgency;
  readonly cores: number;
  readonly start: () => void;
}

/**
 * Lets programs run at once that keep about as many cores busy as there are: of the short ones the oldest first, of the
 * long ones the newest. Those make what the timeline shows, and what the user looks at now was asked for last.
 */
export class Turns {
  readonly #places: number;
  #waiting: Waiting[] = [];
  #taken = 0;
  #takenForLater = 0;

  constructor(places = CORES) {
    this.#places = places;
  }

  /** Answers when the program may start; give the turn back when it has ended. */
  async take(urgency: Urgency, signal?: AbortSignal, cores = 1): Promise<() => void> {
    signal?.throwIfAborted();
    if (urgency === 'now' || urgency === 'aside') return () => {};
    await new Promise<void>((start, fail) => {
      const waiting: Waiting = {
        urgency,
        cores,
        start: () => {
          signal?.removeEventListener('abort', leave);
          start();
        },
      };
      const leave = () => {
        this.#waiting = this.#waiting.filter((one) => one !== waiting);
        fail(signal?.reason);
      };
      signal?.addEventListener('abort', leave, { once: true });
      this.#waiting.push(waiting);
      this.#startNext();
    });
    return () => this.#giveBack(urgency, cores);
  }

  #giveBack(urgency: Urgency, cores: number): void {
    this.#taken -= cores;
    if (urgency === 'later') this.#takenForLater -= cores;
    this.#startNext();
  }

  #startNext(): void {
    for (let next = this.#next(); next; next = this.#next()) {
      this.#waiting.splice(this.#waiting.indexOf(next), 1);
      this.#taken += next.cores;
      if (next.urgency === 'later') this.#takenForLater += next.cores;
      next.start();
    }
  }

  #next(): Waiting | undefined {
    const free = this.#places - this.#taken;
    // One place is never taken by the long ones, so that a short one needs not wait for them to end.
    const freeForLater = Math.min(free, this.#places - 1 - this.#takenForLater);
    const short = free > 0 && this.#waiting.find(({ urgency }) => urgency === 'soon');
    return (
      short || this.#waiting.findLast(({ urgency, cores }) => urgency === 'later' && cores <= freeForLater)
    );
  }
}
