import { currentGhostSec } from '../../../state/ghost';
import { TimelineLayout, xToTime } from '../layout';
import { edgeScrollSpeed } from './edgeScroll';
import type { TimelineContext, TimelineTool, ToolStarter } from './tool';

const { headerWidth } = TimelineLayout;
const GHOST_SNAP_PX = 8;
/** After a stall the view goes on from where it was, in place of a leap. */
const MAX_STEP_SEC = 0.1;

/** On the ruler, and wherever a press on the lanes takes nothing else. */
export const startScrub: ToolStarter = ({ timeline, hit, sec, event }) => {
  if (hit.zone === 'header' || hit.zone === 'rowEdge') return null;
  const { store } = timeline;
  if (hit.zone !== 'ruler' && !event.shiftKey) store.selectClip(null);
  store.setPlayhead(sec);
  return new ScrubTool(timeline);
};

/** Moves the playhead. Near the ends of the lanes the view scrolls on, also while the pointer is still. */
class ScrubTool implements TimelineTool {
  readonly #timeline: TimelineContext;
  #x = 0;
  #lastMs = 0;
  #request = 0;

  constructor(timeline: TimelineContext) {
    this.#timeline = timeline;
  }

  onMove(x: number): void {
    this.#x = x;
    this.#movePlayhead();
    if (this.#request !== 0 || this.#edgeSpeed() === 0) return;
    this.#lastMs = performance.now();
    this.#request = requestAnimationFrame(this.#scroll);
  }

  onEnd(): void {
    cancelAnimationFrame(this.#request);
  }

  readonly #scroll = (nowMs: number): void => {
    this.#request = 0;
    const pxPerSec = this.#edgeSpeed();
    if (pxPerSec === 0) return;
    const passedSec = Math.min(MAX_STEP_SEC, Math.max(0, (nowMs - this.#lastMs) / 1000));
    this.#lastMs = nowMs;
    const { viewport } = this.#timeline;
    viewport.scrollX = Math.max(0, viewport.scrollX + (pxPerSec * passedSec) / viewport.pixelsPerSecond);
    this.#timeline.clampScroll();
    this.#timeline.requestRedraw();
    this.#movePlayhead();
    this.#request = requestAnimationFrame(this.#scroll);
  };

  #edgeSpeed(): number {
    return edgeScrollSpeed(this.#x, headerWidth, this.#timeline.width);
  }

  #movePlayhead(): void {
    const { store, viewport, width } = this.#timeline;
    const sec = xToTime(Math.min(width, Math.max(headerWidth, this.#x)), viewport);
    const ghostSec = currentGhostSec();
    const isAtGhost =
      ghostSec !== null && Math.abs(sec - ghostSec) <= GHOST_SNAP_PX / viewport.pixelsPerSecond;
    store.setPlayhead(isAtGhost ? ghostSec : sec);
  }
}
