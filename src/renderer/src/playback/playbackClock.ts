import { END_WRAP_SEC, stopSec } from '#shared/compose/endWrap';
import { halfFrame } from '#shared/project/time';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { noteJump } from './mediaFollower';

/** The screen's refreshes and their clock, in milliseconds. */
export interface DisplayRefresh {
  now(): number;
  request(onRefresh: (nowMs: number) => void): number;
  cancel(request: number): void;
}

const windowRefresh: DisplayRefresh = {
  now: () => performance.now(),
  request: (onRefresh) => requestAnimationFrame(onRefresh),
  cancel: (request) => cancelAnimationFrame(request),
};

/** The window is never busy for that long. */
const SLEEP_SEC = 5;

/** When nothing has moved or changed for this long, the playhead rests. */
const REST_MS = 200;

/** Jumps of the playhead that are no further apart are a drag, which players go along with once the hand rests. */
const DRAG_MS = 100;

/** What comes next gets ready this long before it is seen or heard. */
export const LOOK_AHEAD_SEC = 1.5;

/**
 * Moves the playhead while the edit plays. It plays no media itself: players and pictures follow the playhead and
 * `mediaRate`. Its own listeners hear when playing starts, stops or changes speed, and when the playhead rests, not of
 * every refresh.
 */
export class PlaybackClock {
  isPlaying = false;
  /** Timeline seconds in a second; negative plays backwards. */
  rate = 1;
  /** Where forward playback stops by itself when it plays a range. */
  stopAtSec: number | null = null;
  /** How often it has gone on from the start: the end of the edit and its start have players of their own. */
  lap = 0;
  /** Time to get ready what may be needed next: while the playhead is dragged, that would be in the way. */
  isAtRest = false;
  /** What the user looks at on the timeline, which hands in the answer. */
  firstVisibleSec = () => 0;
  readonly #store: ProjectStore;
  readonly #refresh: DisplayRefresh;
  readonly #listeners: (() => void)[] = [];
  #lastRefreshMs = 0;
  #request = 0;
  #jumpedMs = Number.NEGATIVE_INFINITY;
  /** The playhead's time and the number of edits, as they were last seen to change. */
  #seen = { sec: 0, edits: -1 };

  constructor(store: ProjectStore, refresh: DisplayRefresh = windowRefresh) {
    this.#store = store;
    this.#refresh = refresh;
    store.subscribe((change) => {
      const { playheadSec: sec, editCount: edits } = store;
      if (sec === this.#seen.sec && edits === this.#seen.edits) return;
      // Where playing itself brings the playhead has been seen by then, and an edit takes it along with its picture.
      if (this.isPlaying && change === 'playhead') void this.#tellOfJump();
      this.#seen = { sec, edits };
      this.isAtRest = false;
      if (!this.isPlaying) void this.#awaitRest();
    });
  }

  /** The speed at which media play; at 0 pictures stand on their frame and nothing is heard. */
  get mediaRate(): number {
    return this.isPlaying && this.rate > 0 ? this.rate : 0;
  }

  /** Whether playing goes on from the start when it comes to the end. A range ends there at the latest. */
  get startsOver(): boolean {
    return this.rate > 0 && this.stopAtSec === null && this.#store.view.wrapMode === 'auto';
  }

  onStateChange(listener: () => void): void {
    this.#listeners.push(listener);
  }

  play(): void {
    this.playAt(1);
  }

  playAt(rate: number): void {
    if (this.isPlaying) {
      if (rate === this.rate) return;
      this.rate = rate;
      this.stopAtSec = null;
      this.emit();
      return;
    }
    this.rate = rate;
    this.#startOverAtTheEnd();
    this.isPlaying = true;
    this.#lastRefreshMs = this.#refresh.now();
    this.#requestTick();
    this.emit();
  }

  playRange(startSec: number, stopAtSec: number): void {
    this.pause();
    this.#store.setPlayhead(startSec);
    this.stopAtSec = stopAtSec;
    this.play();
  }

  pause(): void {
    this.stopAtSec = null;
    if (!this.isPlaying) return;
    this.isPlaying = false;
    this.rate = 1;
    this.#refresh.cancel(this.#request);
    this.emit();
    void this.#awaitRest();
  }

  toggle(): void {
    if (this.isPlaying) this.pause();
    else this.play();
  }

  emit(): void {
    for (const listener of this.#listeners) listener();
  }

  #startOverAtTheEnd(): void {
    const endSec = this.#store.timelineDurationSec();
    const { playheadSec } = this.#store;
    if (this.rate < 0) {
      if (playheadSec <= 0) this.#moveTo(Math.min(this.#store.snapToFrame(endSec), endSec));
      return;
    }
    // Going to the end lands on the nearest frame, which may lie just before it.
    if (playheadSec >= stopSec(endSec, this.#endWrap) - this.#halfFrame()) {
      this.#store.setPlayhead(this.#endWrap ? endWrapRestartSec(endSec, this.firstVisibleSec()) : 0);
    }
  }

  readonly #tick = (nowMs: number): void => {
    if (!this.isPlaying) return;
    const passedSec = (nowMs - this.#lastRefreshMs) / 1000;
    // The first refresh may carry a time from before playing began. Who wakes the machine hears on where it slept in.
    if (passedSec <= 0 || passedSec > SLEEP_SEC) {
      this.#lastRefreshMs = Math.max(this.#lastRefreshMs, nowMs);
      this.#requestTick();
      return;
    }
    this.#lastRefreshMs = nowMs;

    const store = this.#store;
    const { rate, stopAtSec } = this;
    const endSec = store.timelineDurationSec();
    const lastSec = stopSec(endSec, this.#endWrap);
    const toSec = this.#fromSec(lastSec) + passedSec * rate;

    if (rate < 0 && toSec <= 0) this.#stopAt(0);
    else if (rate > 0 && stopAtSec !== null && toSec >= stopAtSec) this.#stopAt(stopAtSec);
    else if (this.startsOver && endSec > 0 && toSec >= endSec) this.#startOver();
    else if (toSec >= lastSec) this.#stopAt(lastSec);
    else this.#goOnAt(toSec);
  };

  /** Backwards from the frame nearest to the end, which may lie just past it, counts as from the end. */
  #fromSec(lastSec: number): number {
    const { playheadSec } = this.#store;
    const isOnTheEnd = playheadSec > lastSec && playheadSec <= lastSec + this.#halfFrame();
    return this.rate < 0 && isOnTheEnd ? lastSec : playheadSec;
  }

  #startOver(): void {
    this.lap += 1;
    this.#goOnAt(0);
  }

  #goOnAt(sec: number): void {
    this.#moveTo(sec);
    this.#requestTick();
  }

  /** Whoever follows the playhead sees where it ends before hearing that playing stopped. */
  #stopAt(sec: number): void {
    this.#moveTo(sec);
    this.pause();
  }

  /** To any time, on a frame or not. */
  #moveTo(sec: number): void {
    this.#seen = { sec, edits: this.#store.editCount };
    this.isAtRest = false;
    this.#store.playheadSec = sec;
    this.#store.notifyPlayhead();
  }

  async #tellOfJump(): Promise<void> {
    const nowMs = this.#refresh.now();
    const isDragged = nowMs - this.#jumpedMs < DRAG_MS;
    this.#jumpedMs = nowMs;
    if (isDragged) await ports.wait(DRAG_MS);
    if (nowMs === this.#jumpedMs) noteJump();
  }

  async #awaitRest(): Promise<void> {
    const seen = this.#seen;
    await ports.wait(REST_MS);
    if (seen !== this.#seen || this.isPlaying) return;
    this.isAtRest = true;
    this.emit();
  }

  #requestTick(): void {
    this.#request = this.#refresh.request(this.#tick);
  }

  get #endWrap(): boolean {
    return this.#store.view.wrapMode === 'end';
  }

  #halfFrame(): number {
    return halfFrame(this.#store.project.canvas.fps);
  }
}

/** Where playing starts over in End Wrap: at what the user looks at, else shortly before the end. */
export function endWrapRestartSec(endSec: number, visibleSec: number): number {
  if (!Number.isFinite(visibleSec) || visibleSec <= 0) return 0;
  return visibleSec < endSec ? visibleSec : Math.max(0, endSec - END_WRAP_SEC);
}
