/*
 * Changes row heights in the viewport while the line under a header is dragged, measured from the
 * pressed track's height at the start.
 */
import { setTrackHeight, trackHeightOf } from '../layout';
import type { TimelineTool, ToolStarter } from './tool';

/** On the line under a track's header; with Shift all tracks get the same height. */
export const startRowResize: ToolStarter = ({ timeline, hit, y, event }) => {
  if (hit.zone !== 'rowEdge') return null;
  const { store, viewport } = timeline;
  const { track } = hit;
  const startHeight = trackHeightOf(track.id, viewport);
  // A copy, since the drag changes the heights and a cancel puts these back.
  const heightsBefore = new Map(viewport.trackHeights);
  const resizesAll = event.shiftKey;
  return {
    cursor: 'ns-resize',
    onMove(_x, toY) {
      for (const { id } of resizesAll ? store.project.tracks : [track]) {
        setTrackHeight(id, startHeight + toY - y, viewport);
      }
      timeline.requestRedraw();
    },
    onCancel() {
      viewport.trackHeights = heightsBefore;
    },
  } satisfies TimelineTool;
};
