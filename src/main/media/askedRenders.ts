/*
 * Keeps an abort controller for each render under way, by window and key, so that giving up from
 * the same window aborts its signal; once it has ended, that does nothing.
 */
import type { DesktopWindow } from '#desktop/host/types';

/** What windows wait for, so that they can give it up. */
export class AskedRenders {
  readonly #stops = new Map<string, AbortController>();

  async run<T>(window: DesktopWindow, key: string, render: (signal: AbortSignal) => Promise<T>): Promise<T> {
    const name = nameOf(window, key);
    const stop = new AbortController();
    this.#stops.set(name, stop);
    try {
      return await render(stop.signal);
    } finally {
      // A newer run with the same key may have taken this entry, and giveUp must still find that
      // one.
      if (this.#stops.get(name) === stop) this.#stops.delete(name);
    }
  }

  giveUp(window: DesktopWindow, key: string): void {
    this.#stops.get(nameOf(window, key))?.abort(new Error('This sound is not wanted any more.'));
  }
}

function nameOf({ id }: DesktopWindow, key: string): string {
  return `${id} ${key}`;
}
