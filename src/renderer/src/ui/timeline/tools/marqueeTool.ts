/*
 * Selects clips with a box dragged over the lanes, or handles a plain click there. The starters
 * choose how clips join the selection: toggle, add or replace. Each move rebuilds the box, finds
 * the clips in it and combines them with the selection from the press, not with the result of the
 * last move.
 */
import { combineSelection, expandLinked, type SelectionMode } from '../../../state/selection';
import { lanesTop, TimelineLayout, timeToX, trackHeightOf, trackTop, xToTime } from '../layout';
import type { MarqueeBox } from '../overlay';
import { SCROLLBAR_HEIGHT } from '../scrollbarGeometry';
import { cutNear } from './snapping';
import type { Press, TimelineContext, TimelineTool, ToolStarter } from './tool';

/** With Ctrl anywhere on the lanes, also on clips. */
export const startToggleMarquee: ToolStarter = (press) => {
  const { hit, ctrl } = press;
  if (!ctrl || !('clip' in hit || hit.zone === 'empty')) return null;
  return new MarqueeTool(press, 'toggle', 'clip' in hit ? hit.clip.id : null);
};

/** Takes a clip with its partners into the selection, or out of it. */
export function toggleClip(press: Press, clipId: string): void {
  // Runs only the click of a tool made for this one call; no drag begins and no box is drawn.
  new MarqueeTool(press, 'toggle', clipId).onClick();
}

/** Where the lanes are empty. */
export const startMarquee: ToolStarter = (press) =>
  press.hit.zone === 'empty' ? new MarqueeTool(press, press.event.shiftKey ? 'add' : 'replace') : null;

/** Selects the clips that a box touches, with their partners. Those that the box leaves again are let go. */
class MarqueeTool implements TimelineTool {
  readonly cursor = 'crosshair';
  readonly threshold = 'any';
  readonly #press: Press;
  readonly #mode: SelectionMode;
  readonly #pressedClipId: string | null;
  /**
   * The base for every pick, and what a cancel puts back.
   */
  readonly #selectedBefore: readonly string[];
  readonly #scrollY: number;

  constructor(press: Press, mode: SelectionMode, pressedClipId: string | null = null) {
    this.#press = press;
    this.#mode = mode;
    this.#pressedClipId = pressedClipId;
    this.#selectedBefore = press.timeline.store.selectedClipIds;
    this.#scrollY = press.timeline.viewport.scrollY;
  }

  onMove(x: number, y: number): void {
    const { timeline, sec, y: startY } = this.#press;
    const { viewport } = timeline;
    // Gets the pointer unclamped, as the scroll speed grows with the distance past the ends.
    timeline.edgeScroll.follow({ x, y });
    // Past the ends of the lanes lies what is scrolled out of view: nobody sees the box take it.
    const x2 = Math.min(timeline.width, Math.max(TimelineLayout.headerWidth, x));
    const y2 = Math.min(timeline.height - SCROLLBAR_HEIGHT, Math.max(lanesTop(viewport), y));
    // The corner of the press stays with the content while the view scrolls: x1 is worked out from
    // its time, y1 from the rows' scroll. Pressed at y 200 with scrollY 50, it lies at 170 once
    // scrollY is 80.
    const box = { x1: timeToX(sec, viewport), y1: startY + this.#scrollY - viewport.scrollY, x2, y2 };
    timeline.overlay.marquee = box;
    timeline.requestRedraw();
    this.#pick(clipsInBox(timeline, box));
  }

  onClick(): void {
    const { timeline, sec } = this.#press;
    if (this.#pressedClipId !== null) {
      this.#pick([this.#pressedClipId]);
      return;
    }
    // In the other modes a click on empty lanes moves the playhead and leaves the selection alone.
    if (this.#mode === 'replace') timeline.store.selectClip(null);
    timeline.store.setPlayhead(cutNear(timeline, sec));
  }

  onCancel(): void {
    this.#select(this.#selectedBefore);
  }

  onEnd(): void {
    this.#press.timeline.overlay.marquee = null;
  }

  #pick(clipIds: readonly string[]): void {
    // Partners are added before combining, so a toggle takes them along with their clip.
    const picked = expandLinked(this.#press.timeline.store.project, clipIds);
    this.#select(combineSelection(this.#selectedBefore, picked, this.#mode));
  }

  #select(clipIds: readonly string[]): void {
    const { store } = this.#press.timeline;
    const { selectedClipIds } = store;
    // Most moves can leave the picked clips as they are; the view then stays untouched, its picked
    // item included.
    if (clipIds.length === selectedClipIds.length && clipIds.every((id, at) => id === selectedClipIds[at])) {
      return;
    }
    store.changeView({ selectedClipIds: clipIds, picked: null });
  }
}

function clipsInBox({ store, viewport }: TimelineContext, { x1, y1, x2, y2 }: MarqueeBox): string[] {
  const { tracks } = store.project;
  const index = store.index();
  const fromSec = xToTime(Math.min(x1, x2), viewport);
  const toSec = xToTime(Math.max(x1, x2), viewport);
  return tracks.flatMap((track, at) => {
    const top = trackTop(tracks, at, viewport);
    // The box may be drawn upwards or to the left, hence min and max. Touching counts: a row from
    // 100 to 140 is in a box that begins at 140.
    if (top > Math.max(y1, y2) || top + trackHeightOf(track.id, viewport) < Math.min(y1, y2)) return [];
    return index
      .clipsBetween(track.id, fromSec, toSec)
      .toSorted((a, b) => a.order - b.order)
      .map(({ clip }) => clip.id);
  });
}
