/*
 * Lets a drag on a fade handle set the length of one side of a cross fade. The press looks up the
 * side's limit and marks the handle in the shared overlay; each move then edits the project, reads
 * both sides back for the label and asks for a redraw. The end clears the label and the mark.
 */
import { refuse } from '../../../faywick/fw';
import {
  crossfadeSideLimit,
  crossfadeSidesAt,
  resizeCrossfadeSide,
  type SideLimit,
} from '../../../state/ops/transitions/crossfadeSides';
import { xToTime } from '../layout';
import type { FadeHandle } from '../overlay';
import type { TimelineContext, TimelineTool, ToolStarter } from './tool';
import { valueLabelAt } from './valueLabel';

/** How far past the limit the pointer goes before the reason is told. */
const PAST_LIMIT_PX = 12;

/** On either end of a cross fade. */
export const startCrossfade: ToolStarter = ({ timeline, hit }) => {
  if (hit.zone !== 'fadeHandle') return null;
  const { clipId, side } = hit.handle;
  const limit = crossfadeSideLimit(timeline.store.project, clipId, side);
  // Without a limit there is no tool, and the overlay is left as it was.
  if (!limit) return 'done';
  Object.assign(timeline.overlay, { trimEdge: null, fadeEdge: hit.handle });
  return new CrossfadeTool(timeline, hit.handle, limit);
};

/** Lengthens or shortens one side of a cross fade. The join stays where it is. */
class CrossfadeTool implements TimelineTool {
  readonly edits = true;
  readonly cursor = 'ew-resize';
  readonly threshold = 'x';
  readonly #timeline: TimelineContext;
  readonly #handle: FadeHandle;
  /**
   * Taken at the press and not refreshed during the drag.
   */
  readonly #limit: SideLimit;
  #hasTold = false;

  constructor(timeline: TimelineContext, handle: FadeHandle, limit: SideLimit) {
    this.#timeline = timeline;
    this.#handle = handle;
    this.#limit = limit;
  }

  onMove(x: number, y: number): void {
    const { store, viewport, overlay } = this.#timeline;
    const { clipId, side, joinSec } = this.#handle;
    const { maxSec, maxWhy } = this.#limit;
    const sec = xToTime(x, viewport);
    // With the join at 10 s, a pointer at 9.4 s makes the left side 0.6 s. Crossing the join gives
    // 0, never a negative length.
    const lengthSec = Math.max(0, side === 'left' ? joinSec - sec : sec - joinSec);
    // Measured in pixels so that the slack feels the same at any zoom: at 80 px per second it is
    // 0.15 s. The reason is told once per drag, even if the pointer comes back and overshoots
    // again.
    if (!this.#hasTold && (lengthSec - maxSec) * viewport.pixelsPerSecond > PAST_LIMIT_PX) {
      this.#hasTold = true;
      refuse(null, maxWhy);
    }
    const { project } = store;
    store.gesture.edit('cross fade', () =>
      resizeCrossfadeSide(project, clipId, side, lengthSec, project.canvas.fps),
    );
    // Read after the edit, so the label shows the lengths the project holds and not the one the
    // pointer asked for.
    const sides = crossfadeSidesAt(project, clipId);
    const text = sides && `${sides.before.toFixed(2)} s | ${sides.after.toFixed(2)} s`;
    overlay.lineLabel = text ? valueLabelAt(x, y, text) : null;
    this.#timeline.requestRedraw();
  }

  onEnd(): void {
    Object.assign(this.#timeline.overlay, { lineLabel: null, fadeEdge: null });
  }
}
