/*
 * Drags the view with the secondary button, or with Alt and any button, by writing the scroll
 * position straight into the viewport.
 */
import { timeUnder } from '../layout';
import type { TimelineTool, ToolStarter } from './tool';

const SECONDARY_BUTTON = 2;

/** The view follows the pointer like a sheet of paper. */
export const startPan: ToolStarter = ({ timeline, x, y, event }) => {
  if (event.button !== SECONDARY_BUTTON && !event.altKey) return null;
  const { viewport } = timeline;
  const { scrollY } = viewport;
  const pressSec = timeUnder(x, viewport);
  return {
    cursor: 'grabbing',
    onMove(toX, toY) {
      // Corrects the current scroll until the pressed time is under the pointer again: pressed at
      // 5 s, now over 4 s, it grows by 1.
      viewport.scrollX = Math.max(0, viewport.scrollX + pressSec - timeUnder(toX, viewport));
      viewport.scrollY = Math.min(timeline.maxScrollY(), Math.max(0, scrollY - (toY - y)));
      timeline.requestRedraw();
    },
  } satisfies TimelineTool;
};
