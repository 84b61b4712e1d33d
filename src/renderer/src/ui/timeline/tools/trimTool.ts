/*
 * Drags one end of a clip to a new time, along with the clips that the trim covers. The starter
 * selects the clip and builds the tool from a trim begun on the project as it is at the press.
 * Each move snaps the wanted time, lets the trim operation decide where the end may really land,
 * and shows the result on the overlay. The builder is shared with the Ctrl tool, which uses it for
 * stills.
 */
import { findClips } from '#shared/project/clips';
import { type Clip, TIME_EPS } from '#shared/types/project';
import { bump, status } from '../../../faywick/fw';
import { trimmedText } from '../../../state/ops/drag/soundAlone';
import { beginTrim, pastStop, type Trim, trimTo } from '../../../state/ops/drag/trim';
import { timeUnder } from '../layout';
import type { ClipEdge } from '../overlay';
import { collectSnapPoints, type SnapPoint, snapEdge } from './snapping';
import type { Press, TimelineContext, TimelineTool, ToolStarter } from './tool';

/** How far past a stop the pointer goes before the reason is told. */
export const PAST_STOP_PX = 6;

/** On either end of a clip. */
export const startTrim: ToolStarter = (press) => {
  const { hit, timeline, event } = press;
  if ((hit.zone !== 'leftEdge' && hit.zone !== 'rightEdge') || hit.track.locked) return null;
  timeline.store.selectClip(hit.clip.id, event.shiftKey);
  return trimOf(press, hit.clip, hit.zone === 'leftEdge' ? 'left' : 'right');
};

/**
 * Selects nothing itself; the caller does that, at the press or when the drag starts. Null means
 * that no trim could begin.
 */
export function trimOf({ timeline, sec }: Press, clip: Clip, edge: ClipEdge): TimelineTool | null {
  const { store } = timeline;
  const trim = beginTrim(store.project, clip.id, edge === 'left' ? 'start' : 'end');
  const edgeSec = edge === 'left' ? clip.timelineStartSec : store.index().endSec(clip);
  // The offset keeps the edge from jumping: a left edge at 5 s pressed at 5.1 s gives -0.1.
  return trim && new TrimTool(timeline, trim, edge, edgeSec - sec);
}

/** Moves one end of a clip, with the partners that end there too, as far as their neighbours and files allow. */
class TrimTool implements TimelineTool {
  readonly edits = true;
  readonly threshold = 'x';
  readonly #timeline: TimelineContext;
  readonly #trim: Trim;
  readonly #edge: ClipEdge;
  readonly #clipIds: readonly string[];
  readonly #trackIds: ReadonlySet<string>;
  /** How much later than the press the end was. */
  readonly #fromPointerSec: number;
  readonly #snapPoints: readonly SnapPoint[];
  #hasTold = false;

  constructor(timeline: TimelineContext, trim: Trim, edge: ClipEdge, fromPointerSec: number) {
    const { store } = timeline;
    const clipIds = trim.clips.map(({ id }) => id);
    this.#timeline = timeline;
    this.#trim = trim;
    this.#edge = edge;
    this.#clipIds = clipIds;
    this.#trackIds = new Set(findClips(store.project, clipIds).map(({ trackId }) => trackId));
    this.#fromPointerSec = fromPointerSec;
    this.#snapPoints = collectSnapPoints(store, clipIds);
  }

  onMove(x: number): void {
    const { store, viewport, overlay, edgeScroll } = this.#timeline;
    edgeScroll.follow({ x });
    const { stop } = this.#trim;
    const edgeSec = timeUnder(x, viewport) + this.#fromPointerSec;
    const wantedSec = snapEdge(this.#timeline, edgeSec, this.#snapPoints);
    // Seconds past the stop turned into pixels: 0.1 s at 100 pixels per second is 10, which is
    // over the 6 allowed. A stop without a reason stays silent.
    const pastPx = pastStop(this.#trim, wantedSec) * viewport.pixelsPerSecond;
    if (!this.#hasTold && pastPx > PAST_STOP_PX && stop.why) {
      this.#hasTold = true;
      bump(stop.why);
    }
    store.gesture.edit('trim clips', () => {
      const sec = trimTo(store.project, this.#trim, wantedSec);
      // The end landed elsewhere than asked, so a snap line would mark a place where it is not.
      if (sec !== wantedSec) overlay.snapLineSec = null;
      // Compared with a tolerance, as times worked out in floating point may miss the stop by a
      // hair.
      const atFileEdge = stop.isFile && Math.abs(sec - stop.sec) <= TIME_EPS;
      overlay.trimDrag = { clipIds: this.#clipIds, edge: this.#edge, atFileEdge };
      return this.#trackIds;
    });
  }

  onUp(): void {
    const parted = trimmedText(this.#timeline.store.project, this.#clipIds, this.#trim.edge);
    if (parted) status(parted);
  }

  onEnd(): void {
    Object.assign(this.#timeline.overlay, { snapLineSec: null, trimDrag: null });
  }
}
