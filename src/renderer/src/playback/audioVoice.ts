import { AudioChain } from './audioChain';
import { playsNatively, SYNC_DEADBAND_SEC } from './follow';
import { MediaSync, releaseMedia } from './mediaFollower';

/** How long a voice that ends goes on into its silence. */
const FADE_OUT_MS = 20;
/** A player counts as running once it has been in step for this long: by then its sound has surely set in. */
const RUN_IN_MS = 100;

interface Player {
  readonly el: HTMLAudioElement;
  readonly chain: AudioChain;
}

/** The browser never lets go of an element that has a chain, so the next voice takes it over. */
const idlePlayers: Player[] = [];

function makePlayer(): Player {
  const el = new Audio();
  el.crossOrigin = 'anonymous';
  el.preload = 'auto';
  return { el, chain: new AudioChain(el) };
}

/** One sound: a hidden player and its way to the speakers. */
export class AudioVoice {
  readonly src: string;
  readonly #player = idlePlayers.pop() ?? makePlayer();
  readonly el = this.#player.el;
  readonly #chain = this.#player.chain;
  readonly #sync = new MediaSync(this.el);
  #inStepSinceMs: number | null = null;

  constructor(src: string) {
    this.src = src;
    this.el.src = src;
    this.#chain.plugIn();
  }

  get isHeard(): boolean {
    return !this.el.paused && !this.el.seeking;
  }

  /** Loads the sound and waits silently on the source second with which it will start. */
  prime(sourceSec: number): void {
    this.#chain.close();
    this.#sync.park(sourceSec);
  }

  /** Runs silently beside what is heard. Answers whether it could take over without a gap. */
  rehearse(targetSec: number, speed: number): boolean {
    this.#follow(targetSec, speed);
    const offSec = Math.abs(this.el.currentTime - targetSec);
    if (!this.isHeard || offSec >= SYNC_DEADBAND_SEC * speed) this.#inStepSinceMs = null;
    else this.#inStepSinceMs ??= performance.now();
    return this.#inStepSinceMs !== null && performance.now() - this.#inStepSinceMs >= RUN_IN_MS;
  }

  play(targetSec: number, volume: number, lowCutHz: number, highCutHz: number, speed: number): void {
    this.#follow(targetSec, speed);
    // Opened only once there is sound: it would begin with a click.
    if (this.el.paused) this.#chain.close();
    else this.#chain.set(volume, lowCutHz, highCutHz);
  }

  release(): void {
    this.#chain.close();
    setTimeout(() => {
      this.#sync.dispose();
      this.#chain.plugOut();
      releaseMedia(this.el);
      idlePlayers.push(this.#player);
    }, FADE_OUT_MS);
  }

  #follow(targetSec: number, speed: number): void {
    if (playsNatively(speed)) this.#sync.follow(targetSec, speed);
    else this.el.pause();
  }
}
