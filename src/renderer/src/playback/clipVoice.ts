import type { AudioVoice } from './audioVoice';
import { SYNC_DEADBAND_SEC } from './follow';

/**
 * The sound of a clip, whose file may change while it is heard, as when its noise reduction is switched. The new
 * file takes over only once it runs beside the old one: a player needs up to half a second to get that far.
 */
export class ClipVoice {
  #current: AudioVoice;
  #next: AudioVoice | null = null;

  constructor(voice: AudioVoice) {
    this.#current = voice;
  }

  /** `make` is asked for a voice on this address unless there is one. */
  setSrc(src: string, make: () => AudioVoice): void {
    if ((this.#next ?? this.#current).src === src) return;
    this.#next?.release();
    this.#next = src === this.#current.src ? null : make();
  }

  get isHeard(): boolean {
    return this.#current.isHeard;
  }

  /** Whether it can be heard as soon as it plays. */
  get isReady(): boolean {
    const { el } = this.#current;
    return !el.seeking && el.readyState >= el.HAVE_CURRENT_DATA;
  }

  /** Whether this second of the file is heard from it now. */
  isAt(src: string, sourceSec: number): boolean {
    const { src: own, el } = this.#current;
    return this.isHeard && own === src && Math.abs(el.currentTime - sourceSec) < SYNC_DEADBAND_SEC;
  }

  prime(sourceSec: number): void {
    this.#takeOver();
    this.#current.prime(sourceSec);
  }

  /** Runs silently beside what is heard. Answers whether it could take over without a gap. */
  rehearse(targetSec: number, speed: number): boolean {
    this.#takeOver();
    return this.#current.rehearse(targetSec, speed);
  }

  play(targetSec: number, volume: number, lowCutHz: number, highCutHz: number, speed: number): void {
    if (this.#next && (!this.#current.isHeard || this.#next.rehearse(targetSec, speed))) {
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
}
