import { currentGhostSec } from '../../../state/ghost';
import { TimelineLayout, xToTime } from '../layout';
import type { TimelineContext, TimelineTool, ToolStarter } from './tool';

const { headerWidth } = TimelineLayout;
const GHOST_SNAP_PX = 8;

/** On the ruler, and wherever a press on the lanes takes nothing else. */
export const startScrub: ToolStarter = ({ timeline, hit, sec, event }) => {
  if (hit.zone === 'header' || hit.zone === 'rowEdge') return null;
  const { store } = timeline;
  if (hit.zone !== 'ruler' && !event.shiftKey) store.selectClip(null);
  store.setPlayhead(sec);
  return new ScrubTool(timeline);
};

class ScrubTool implements TimelineTool {
  readonly #timeline: TimelineContext;

  constructor(timeline: TimelineContext) {
    this.#timeline = timeline;
  }

  onMove(x: number): void {
    const { store, viewport, width, edgeScroll } = this.#timeline;
    edgeScroll.follow({ x });
    const sec = xToTime(Math.min(width, Math.max(headerWidth, x)), viewport);
    const ghostSec = currentGhostSec();
    const isAtGhost =
      ghostSec !== null && Math.abs(sec - ghostSec) <= GHOST_SNAP_PX / viewport.pixelsPerSecond;
    store.setPlayhead(isAtGhost ? ghostSec : sec);
  }
}
