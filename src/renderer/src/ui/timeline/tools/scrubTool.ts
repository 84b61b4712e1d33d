import { TimelineLayout, xToTime } from '../layout';
import { cutNear } from './snapping';
import type { TimelineContext, TimelineTool, ToolStarter } from './tool';

const { headerWidth } = TimelineLayout;
const GHOST_SNAP_PX = 8;

/** On the ruler, and wherever a press on the lanes takes nothing else. */
export const startScrub: ToolStarter = ({ timeline, hit, sec, event }) => {
  if (hit.zone === 'header' || hit.zone === 'rowEdge') return null;
  const { store } = timeline;
  if (hit.zone !== 'ruler' && !event.shiftKey) store.selectClip(null);
  const atSec = cutNear(timeline, sec);
  store.setPlayhead(atSec);
  return new ScrubTool(timeline, atSec !== sec);
};

class ScrubTool implements TimelineTool {
  /** A click that has found a cut stays on it, however the hand trembles. */
  readonly threshold?: 'x';
  readonly #timeline: TimelineContext;

  constructor(timeline: TimelineContext, isOnCut: boolean) {
    this.#timeline = timeline;
    if (isOnCut) this.threshold = 'x';
  }

  onMove(x: number): void {
    const { store, viewport, width, edgeScroll } = this.#timeline;
    edgeScroll.follow({ x });
    const sec = xToTime(Math.min(width, Math.max(headerWidth, x)), viewport);
    const { ghost } = store.view;
    const isAtGhost = ghost && Math.abs(sec - ghost.atSec) <= GHOST_SNAP_PX / viewport.pixelsPerSecond;
    store.setPlayhead(isAtGhost ? ghost.atSec : sec);
  }
}
