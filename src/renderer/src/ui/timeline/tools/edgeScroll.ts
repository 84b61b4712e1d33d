import { TimelineLayout } from '../layout';
import type { TimelineContext } from './tool';

const EDGE_ZONE_PX = 16;
const BASE_PX_PER_SEC = 240;
const GAIN_PER_PX = 18;
const MAX_PX_PER_SEC = 6000;
/** After a stall the view goes on from where it was, in place of a leap. */
const MAX_STEP_SEC = 0.1;

/** How fast the view scrolls for a pointer near the ends of the lanes or past them: further out is faster. */
export function edgeScrollSpeed(x: number, left: number, right: number): number {
  const speed = (beyondPx: number) => Math.min(MAX_PX_PER_SEC, BASE_PX_PER_SEC + GAIN_PER_PX * beyondPx);
  if (x < left + EDGE_ZONE_PX) return -speed(left + EDGE_ZONE_PX - x);
  if (x > right - EDGE_ZONE_PX) return speed(x - (right - EDGE_ZONE_PX));
  return 0;
}

type ScrolledView = Pick<TimelineContext, 'viewport' | 'width' | 'clampScroll' | 'requestRedraw'>;

/** Scrolls the view on while a drag is near the ends of the lanes or past them, also while the pointer is still. */
export class EdgeScroll {
  readonly #timeline: ScrolledView;
  readonly #onScrolled: () => void;
  #x = 0;
  #lastMs = 0;
  #request = 0;

  constructor(timeline: ScrolledView, onScrolled: () => void) {
    this.#timeline = timeline;
    this.#onScrolled = onScrolled;
  }

  /** Called with every move of the drag. */
  follow(x: number): void {
    this.#x = x;
    if (this.#request !== 0 || this.#speed() === 0) return;
    this.#lastMs = performance.now();
    this.#request = requestAnimationFrame(this.#scroll);
  }

  stop(): void {
    cancelAnimationFrame(this.#request);
    this.#request = 0;
  }

  readonly #scroll = (nowMs: number): void => {
    const pxPerSec = this.#speed();
    this.#request = pxPerSec === 0 ? 0 : requestAnimationFrame(this.#scroll);
    const passedSec = Math.min(MAX_STEP_SEC, Math.max(0, (nowMs - this.#lastMs) / 1000));
    this.#lastMs = nowMs;
    const { viewport } = this.#timeline;
    const fromSec = viewport.scrollX;
    viewport.scrollX += (pxPerSec * passedSec) / viewport.pixelsPerSecond;
    this.#timeline.clampScroll();
    if (viewport.scrollX === fromSec) return;
    this.#timeline.requestRedraw();
    this.#onScrolled();
  };

  #speed(): number {
    return edgeScrollSpeed(this.#x, TimelineLayout.headerWidth, this.#timeline.width);
  }
}
