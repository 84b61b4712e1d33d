import type { ClipWindow } from '#shared/types/timing';

/**
 * Finds which of many windows are open at a time, or open soon, without asking each of them. Answers come in
 * the order in which the windows were given.
 */
export class WindowSearch<Item extends { readonly window: ClipWindow }> {
  readonly #byStart: readonly { readonly item: Item; readonly order: number }[];
  /** For each place in that list, when the last of the windows up to there ends. */
  readonly #latestEndSec: readonly number[];

  constructor(items: readonly Item[]) {
    this.#byStart = items
      .map((item, order) => ({ item, order }))
      .sort((a, b) => a.item.window.startSec - b.item.window.startSec);
    let latestSec = Number.NEGATIVE_INFINITY;
    this.#latestEndSec = this.#byStart.map(({ item }) => {
      latestSec = Math.max(latestSec, item.window.endSec);
      return latestSec;
    });
  }

  /** The windows that touch the span, ends included. */
  touching(fromSec: number, toSec: number): Item[] {
    const found = [];
    for (let at = this.#firstAfter(toSec) - 1; at >= 0; at--) {
      if ((this.#latestEndSec[at] as number) < fromSec) break;
      const entry = this.#byStart[at];
      if (entry && entry.item.window.endSec >= fromSec) found.push(entry);
    }
    return found.sort((a, b) => a.order - b.order).map(({ item }) => item);
  }

  #firstAfter(sec: number): number {
    let low = 0;
    let high = this.#byStart.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((this.#byStart[middle]?.item.window.startSec as number) <= sec) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}
