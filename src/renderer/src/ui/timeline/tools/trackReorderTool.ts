import type { Track } from '#shared/types/project';
import { complete, status } from '../../../faywick/fw';
import { type TimelineViewport, trackHeightOf, trackTop } from '../layout';
import type { TimelineTool, ToolStarter } from './tool';

interface DropTarget {
  /** The track to land before; null for the place after the last one of the kind. */
  readonly beforeId: string | null;
  readonly lineY: number;
}

/** On a track's header. The track moves when it is let go; a line shows where it would land. */
export const startTrackReorder: ToolStarter = ({ timeline, hit }) => {
  if (hit.zone !== 'header' || !hit.track) return null;
  const { store, viewport, overlay, edgeScroll } = timeline;
  const { id, name } = hit.track;
  return {
    cursor: 'grabbing',
    threshold: 'y',
    onMove(_x, y) {
      edgeScroll.follow({ y });
      overlay.trackDropY = dropTargetAt(store.project.tracks, viewport, id, y)?.lineY ?? null;
      timeline.requestRedraw();
    },
    onUp(_x, y) {
      const target = dropTargetAt(store.project.tracks, viewport, id, y);
      if (!target || !store.moveTrack(id, target.beforeId)) return;
      complete(null, null, 'settle');
      status(`Moved ${name || 'Track'}.`);
    },
    onEnd() {
      overlay.trackDropY = null;
    },
  } satisfies TimelineTool;
};

/** A track stays among those of its kind, wherever the pointer is. */
function dropTargetAt(
  tracks: readonly Track[],
  vp: TimelineViewport,
  trackId: string,
  y: number,
): DropTarget | null {
  const dragged = tracks.find(({ id }) => id === trackId);
  if (!dragged) return null;
  let lastBottom = 0;
  for (const [at, { id, kind }] of tracks.entries()) {
    if (kind !== dragged.kind) continue;
    const top = trackTop(tracks, at, vp);
    const height = trackHeightOf(id, vp);
    if (y < top + height / 2) return { beforeId: id, lineY: top - 1 };
    lastBottom = top + height;
  }
  return { beforeId: null, lineY: lastBottom + 1 };
}
