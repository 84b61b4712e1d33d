import { setImmediate } from 'node:timers/promises';
import type { DisplayRefresh } from '#window/playback/playbackClock';

const REFRESH_MS = 1000 / 60;

/** Time that passes only when a test says so, with a display that refreshes sixty times a second. */
export class PretendTime implements DisplayRefresh {
  nowMs = 0;
  #due: { id: number; atMs: number; run: () => void }[] = [];
  #made = 0;

  now(): number {
    return this.nowMs;
  }

  request(onRefresh: (nowMs: number) => void): number {
    const atMs = (Math.floor(this.nowMs / REFRESH_MS + 1e-6) + 1) * REFRESH_MS;
    return this.#at(atMs, () => onRefresh(atMs));
  }

  cancel(request: number): void {
    this.#due = this.#due.filter(({ id }) => id !== request);
  }

  wait(ms: number): Promise<void> {
    return new Promise((resolve) => this.#at(this.nowMs + ms, resolve));
  }

  nextFrame(): Promise<number> {
    return new Promise((resolve) => this.request(resolve));
  }

  /** Everything that falls due on the way runs in its order, and what waits for it goes on. */
  async pass(ms: number): Promise<void> {
    const untilMs = this.nowMs + ms;
    await setImmediate();
    for (;;) {
      const next = this.#due.toSorted((a, b) => a.atMs - b.atMs)[0];
      if (!next || next.atMs > untilMs + 1e-6) break;
      this.cancel(next.id);
      this.nowMs = next.atMs;
      next.run();
      await setImmediate();
    }
    this.nowMs = untilMs;
  }

  #at(atMs: number, run: () => void): number {
    this.#made += 1;
    this.#due.push({ id: this.#made, atMs, run });
    return this.#made;
  }
}
