import { MAX_MEDIA_RATE, planSync, SYNC_DEADBAND_SEC } from './follow';

/** Until one has been measured. */
const DEFAULT_SEEK_LATENCY_SEC = 0.1;
const MAX_SEEK_LATENCY_SEC = 1;
/** A seek aims past the playhead, where waiting is cheaper than being late. */
const SEEK_MARGIN_SEC = 0.03;
const PARK_TOLERANCE_SEC = 0.001;
const RATE_TOLERANCE = 0.001;
/** Steps come with the display's refreshes: nearer than half of one is as near as it gets. */
const HALF_STEP_SEC = 0.008;
/**
 * A player that quickens its sound starts late. Later than this is made up for at once: the sound is pieced together
 * anew in any case, so nobody hears it.
 */
const QUICKENED_LAG_SEC = 0.01;
const CATCH_UP = 1.2;
/** A player that slows its sound down is heard early: by about this much at half speed, by less nearer to 1. */
const SLOWED_LEAD_SEC = 0.015;

/** Seconds of a file that belong together, such as those of a clip. */
export interface FilePiece {
  readonly fromSec: number;
  readonly toSec: number;
}

const WHOLE_FILE: FilePiece = { fromSec: 0, toSec: Infinity };

let jumps = 0;

/** The playhead was taken elsewhere while the edit plays: each player that is out of step there seeks once. */
export function noteJump(): void {
  jumps += 1;
}

/** Keeps one media element on the time that the playhead asks for; each call is one step. */
export class MediaSync {
  readonly el: HTMLMediaElement;
  readonly #onSought: (tookSec: number) => void;
  #seekLatencySec = DEFAULT_SEEK_LATENCY_SEC;
  #seekStartMs = 0;
  #soughtSec = 0;
  /** The last jump that it went along with. */
  #jump = jumps;
  /** The element's rate as a share of its speed; other than 1 while it is brought back in step. */
  #nudge = 1;
  /** Where it stands or will stand, while it is parked. */
  #parkedSec: number | null = null;

  /** `onSought` hears how long each seek took. */
  constructor(el: HTMLMediaElement, onSought: (tookSec: number) => void = () => {}) {
    this.el = el;
    this.#onSought = onSought;
    el.addEventListener('seeked', this.#onSeeked);
  }

  /** Holds the element paused on a source second. Of many asked for during one seek the last one counts. */
  park(sourceSec: number): void {
    const { el } = this;
    // Players measure some files a little shorter, and stop at their end.
    const sec = Math.min(sourceSec, el.duration || Infinity);
    this.#parkedSec = sec;
    this.#jump = jumps;
    if (!el.paused) el.pause();
    if (!el.seeking && Math.abs(el.currentTime - sec) > PARK_TOLERANCE_SEC) this.#seek(sec);
  }

  /** Keeps the element playing at `speed` on a source second, which belongs to a piece of the file. */
  follow(targetSec: number, speed: number, piece = WHOLE_FILE): void {
    const { el } = this;
    this.#parkedSec = null;
    const driftSec = targetSec - el.currentTime;
    // An element that is started again at its end plays from the start.
    if (targetSec >= el.duration || (el.ended && driftSec > -SYNC_DEADBAND_SEC)) return;
    let plan = planSync(driftSec, speed, el.seeking, el.muted);
    if (plan.kind !== 'wait') {
      if (this.#jump !== jumps && Math.abs(driftSec) > SYNC_DEADBAND_SEC) plan = { kind: 'seek' };
      this.#jump = jumps;
    }
    const thereSec = targetSec + (this.#seekLatencySec + SEEK_MARGIN_SEC) * speed;
    const isTooLate = thereSec >= piece.toSec && el.readyState >= el.HAVE_CURRENT_DATA;
    if (plan.kind === 'seek' && isTooLate && driftSec > 0 && el.currentTime >= piece.fromSec) {
      // The piece would be over before anything more of it is there: late is better than never.
      this.#steer(driftSec, speed, speed * CATCH_UP);
      if (el.paused) el.play().catch(() => {});
    } else if (plan.kind === 'seek' || (plan.kind === 'rate' && this.#hasMissedItsStart(driftSec))) {
      el.pause();
      this.#nudge = 1;
      this.#seek(thereSec < piece.toSec ? thereSec : targetSec);
    } else if (plan.kind === 'rate' && (!el.paused || this.#isDue(driftSec / speed, speed))) {
      this.#steer(driftSec, speed, plan.rate);
      // One that cannot start yet is asked again at the next step.
      if (el.paused) el.play().catch(() => {});
    }
  }

  dispose(): void {
    this.el.removeEventListener('seeked', this.#onSeeked);
  }

  /** Nothing of the file is there yet, and the second with which it was to start has gone by. */
  #hasMissedItsStart(driftSec: number): boolean {
    return this.el.ended || (this.el.readyState === this.el.HAVE_NOTHING && driftSec > 0);
  }

  /** An element that is ahead waits for the playhead to come by: it would be heard catching up. */
  #isDue(lateSec: number, speed: number): boolean {
    const leadSec = speed < 1 ? SLOWED_LEAD_SEC * (1 / speed - 1) : 0;
    return lateSec > leadSec - HALF_STEP_SEC && this.el.readyState >= this.el.HAVE_CURRENT_DATA;
  }

  /** A correction goes on until the element is in step, not just near enough to be left alone. */
  #steer(driftSec: number, speed: number, plannedRate: number): void {
    const isDone = driftSec * (this.#nudge - 1) <= 0;
    if (speed > 1 && driftSec / speed > QUICKENED_LAG_SEC) this.#nudge = CATCH_UP;
    else if (plannedRate !== speed || isDone) this.#nudge = plannedRate / speed;
    this.#setRate(Math.min(MAX_MEDIA_RATE, speed * this.#nudge));
  }

  #setRate(rate: number): void {
    if (Math.abs(this.el.playbackRate - rate) > RATE_TOLERANCE) this.el.playbackRate = rate;
  }

  #seek(sec: number): void {
    this.#soughtSec = sec;
    this.#seekStartMs = performance.now();
    this.el.currentTime = Math.max(0, sec);
  }

  readonly #onSeeked = (): void => {
    const tookSec = (performance.now() - this.#seekStartMs) / 1000;
    this.#seekLatencySec = Math.min(MAX_SEEK_LATENCY_SEC, tookSec);
    this.#onSought(tookSec);
    if (this.#parkedSec !== null && this.#parkedSec !== this.#soughtSec) this.park(this.#parkedSec);
  };
}

/** An element that fails on its way says for ever that it seeks. */
export function isSeeking(el: HTMLMediaElement): boolean {
  return el.seeking && !el.error;
}

/** Lets the element's data and its connection go. */
export function releaseMedia(el: HTMLMediaElement): void {
  el.pause();
  el.removeAttribute('src');
  el.load();
}

/** Calls back when the element cannot play its file, or shows no picture of a video. The last caller is told. */
export function onUnplayable(el: HTMLMediaElement, report: () => void): void {
  el.onerror = () => {
    const code = el.error?.code;
    if (code === MediaError.MEDIA_ERR_DECODE || code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED) report();
  };
  if (!(el instanceof HTMLVideoElement)) return;
  // Without a decoder for its pictures the browser plays only the sound and tells nobody.
  el.addEventListener('loadedmetadata', () => {
    if (el.videoWidth === 0) report();
  });
}
