import { availableParallelism } from 'node:os';

/**
 * When a program starts. "now": at once, for jobs that run one at a time by themselves and for programs that
 * stay. "soon": short ones that somebody waits for. "later": long ones by the dozen, such as a picture of each
 * file's sound.
 */
export type Urgency = 'now' | 'soon' | 'later';

interface Waiting {
  readonly urgency: Urgency;
  readonly start: () => void;
}

/**
 * Lets about as many programs run at once as there are cores: of the short ones the oldest first, of the long ones the
 * newest. Those make what the timeline shows, and what the user looks at now was asked for last.
 */
export class Turns {
  readonly #places: number;
  #waiting: Waiting[] = [];
  #taken = 0;
  #takenForLater = 0;

  constructor(places = Math.max(2, availableParallelism())) {
    this.#places = places;
  }

  /** Answers when the program may start; give the turn back when it has ended. */
  async take(urgency: Urgency, signal?: AbortSignal): Promise<() => void> {
    signal?.throwIfAborted();
    if (urgency === 'now') return () => {};
    await new Promise<void>((start, fail) => {
      const waiting: Waiting = {
        urgency,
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
    return () => this.#giveBack(urgency);
  }

  #giveBack(urgency: Urgency): void {
    this.#taken -= 1;
    if (urgency === 'later') this.#takenForLater -= 1;
    this.#startNext();
  }

  #startNext(): void {
    while (this.#taken < this.#places) {
      // One place is never taken by the long ones, so that a short one needs not wait for them to end.
      const next =
        this.#waiting.find((one) => one.urgency === 'soon') ??
        (this.#takenForLater < this.#places - 1 ? this.#waiting.at(-1) : undefined);
      if (!next) return;
      this.#waiting.splice(this.#waiting.indexOf(next), 1);
      this.#taken += 1;
      if (next.urgency === 'later') this.#takenForLater += 1;
      next.start();
    }
  }
}
