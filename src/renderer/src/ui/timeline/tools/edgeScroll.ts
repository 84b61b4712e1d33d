import { dragThresholdPx } from '../../../faywick/fw';
import { lanesTop, TimelineLayout } from '../layout';
import { SCROLLBAR_HEIGHT } from '../scrollbarGeometry';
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

type ScrolledView = Pick<
  TimelineContext,
  'viewport' | 'width' | 'height' | 'clampScroll' | 'maxScrollY' | 'requestRedraw'
>;

/** Scrolls the view on while a drag is near the ends of the lanes or past them, also while the pointer is still. */
export class EdgeScroll {
  readonly #timeline: ScrolledView;
  readonly #onScrolled: () => void;
  readonly #across = new EdgeAxis();
  readonly #down = new EdgeAxis();
  #lastMs = 0;
  #request = 0;

  constructor(timeline: ScrolledView, onScrolled: () => void) {
    this.#timeline = timeline;
    this.#onScrolled = onScrolled;
  }

  /** A drag begins with a press here; one that comes from outside the timeline has none. */
  press(x: number, y: number): void {
    this.#across.press(x);
    this.#down.press(y);
  }

  /** Called with every move of the drag: with `x` when it goes along in time, with `y` when it goes from row to row. */
  follow({ x, y }: { x?: number; y?: number }): void {
    const { viewport, width, height } = this.#timeline;
    if (x !== undefined) this.#across.follow(x, TimelineLayout.headerWidth, width);
    if (y !== undefined) this.#down.follow(y, lanesTop(viewport), height - SCROLLBAR_HEIGHT);
    if (this.#request !== 0 || !this.#isScrolling()) return;
    this.#lastMs = performance.now();
    this.#request = requestAnimationFrame(this.#scroll);
  }

  stop(): void {
    cancelAnimationFrame(this.#request);
    this.#request = 0;
    this.#across.reset();
    this.#down.reset();
  }

  readonly #scroll = (nowMs: number): void => {
    this.#request = this.#isScrolling() ? requestAnimationFrame(this.#scroll) : 0;
    const passedSec = Math.min(MAX_STEP_SEC, Math.max(0, (nowMs - this.#lastMs) / 1000));
    this.#lastMs = nowMs;
    const { viewport } = this.#timeline;
    const { scrollX, scrollY } = viewport;
    viewport.scrollX += (this.#across.pxPerSec * passedSec) / viewport.pixelsPerSecond;
    this.#timeline.clampScroll();
    const rowsY = scrollY + this.#down.pxPerSec * passedSec;
    viewport.scrollY = Math.min(this.#timeline.maxScrollY(), Math.max(0, rowsY));
    if (viewport.scrollX === scrollX && viewport.scrollY === scrollY) return;
    this.#timeline.requestRedraw();
    this.#onScrolled();
  };

  #isScrolling(): boolean {
    return this.#across.pxPerSec !== 0 || this.#down.pxPerSec !== 0;
  }
}

/** What is taken near an end of the lanes, or carried in over it, scrolls nothing until the pointer heads outwards. */
class EdgeAxis {
  pxPerSec = 0;
  #pressedAt: number | null = null;
  #wasInside = false;

  press(at: number): void {
    this.reset();
    this.#pressedAt = at;
  }

  follow(at: number, from: number, to: number): void {
    const pxPerSec = edgeScrollSpeed(at, from, to);
    this.#wasInside ||= pxPerSec === 0;
    const outwardsPx = this.#pressedAt === null ? 0 : Math.sign(pxPerSec) * (at - this.#pressedAt);
    this.pxPerSec = this.#wasInside || outwardsPx >= dragThresholdPx() ? pxPerSec : 0;
  }

  reset(): void {
    this.pxPerSec = 0;
    this.#pressedAt = null;
    this.#wasInside = false;
  }
}
