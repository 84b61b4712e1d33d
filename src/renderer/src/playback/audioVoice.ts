import { AudioChain } from './audioChain';
import { playsNatively } from './follow';
import { MediaSync, releaseMedia } from './mediaFollower';

/** How long a voice that ends goes on into its silence. */
const FADE_OUT_MS = 20;

/** One sound: a hidden player and its way to the speakers. */
export class AudioVoice {
  readonly el = new Audio();
  readonly #chain: AudioChain;
  readonly #sync: MediaSync;

  constructor(src: string) {
    this.el.crossOrigin = 'anonymous';
    this.el.preload = 'auto';
    this.el.src = src;
    this.#chain = new AudioChain(this.el);
    this.#sync = new MediaSync(this.el);
  }

  /** Another file takes over where the old one was. */
  setSrc(src: string): void {
    if (this.el.getAttribute('src') !== src) this.el.src = src;
  }

  /** Loads the sound and waits silently on the source second with which it will start. */
  prime(sourceSec: number): void {
    this.#chain.close();
    this.#sync.park(sourceSec);
  }

  play(targetSec: number, volume: number, lowCutHz: number, highCutHz: number, speed: number): void {
    if (playsNatively(speed)) this.#sync.follow(targetSec, speed);
    else this.el.pause();
    // Opened only once there is sound: it would begin with a click.
    if (this.el.paused) this.#chain.close();
    else this.#chain.set(volume, lowCutHz, highCutHz);
  }

  release(): void {
    this.#chain.close();
    setTimeout(() => {
      this.#sync.dispose();
      this.#chain.release();
      releaseMedia(this.el);
    }, FADE_OUT_MS);
  }
}
