import type { AudioVoice } from './audioVoice';
import { SYNC_DEADBAND_SEC } from './follow';

/** A player counts as running once it has been in step for this long: by then its sound has surely set in. */
const RUN_IN_MS = 100;

/**
 * The sound of a clip, whose file may change while it is heard, as when its noise reduction is switched. The new
 * file takes over only once it runs beside the old one: a player needs up to half a second to get that far.
 */
export class ClipVoice {
  #current: AudioVoice;
  #next: AudioVoice | null = null;
  #inStepSinceMs: number | null = null;

  constructor(voice: AudioVoice) {
    this.#current = voice;
  }

  /** `make` is asked for a voice on this address unless there is one. */
  setSrc(src: string, make: () => AudioVoice): void {
    if ((this.#next ?? this.#current).src === src) return;
    this.#next?.release();
    this.#next = src === this.#current.src ? null : make();
    this.#inStepSinceMs = null;
  }

  prime(sourceSec: number): void {
    this.#takeOver();
    this.#current.prime(sourceSec);
  }

  play(targetSec: number, volume: number, lowCutHz: number, highCutHz: number, speed: number): void {
    if (this.#next && (!this.#current.isHeard || this.#runsInStep(this.#next, targetSec, speed))) {
      this.#takeOver();
    }
    this.#current.play(targetSec, volume, lowCutHz, highCutHz, speed);
  }

  release(): void {
    this.#next?.release();
    this.#current.release();
  }

  #takeOver(): void {
    if (!this.#next) return;
    this.#current.release();
    this.#current = this.#next;
    this.#next = null;
  }

  #runsInStep(next: AudioVoice, targetSec: number, speed: number): boolean {
    next.runSilently(targetSec, speed);
    const { el } = next;
    const isInStep =
      !el.paused && !el.seeking && Math.abs(el.currentTime - targetSec) < SYNC_DEADBAND_SEC * speed;
    if (!isInStep) this.#inStepSinceMs = null;
    else this.#inStepSinceMs ??= performance.now();
    return this.#inStepSinceMs !== null && performance.now() - this.#inStepSinceMs >= RUN_IN_MS;
  }
}
