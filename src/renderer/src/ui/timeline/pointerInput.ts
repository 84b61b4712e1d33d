/*
 * Routes pointer events on the timeline's surface. Between presses, each move is hit-tested, and
 * the answer sets the cursor, the lit edge and the scrollbar's state. A press is hit-tested too
 * and offered to the tools in order; the one that takes it is handed to the drag loop, and until
 * it ends hovering changes nothing and further presses are ignored. The last pointer event is kept
 * so that hovering can be worked out again when the view moves under a resting pointer.
 */
import { pointIn } from '#desktop/page/zoom';
import { DragLoop } from '../../parts/dragLoop';
import { type ClipHit, hitTest, plainHitTest, type TimelineHit } from './hits/hitTest';
import type { BandPart } from './hits/timedBands';
import type { FadeHandle, TimelineOverlay } from './overlay';
import type { TimelineView } from './timelineView';
import type { Cursor, Press, TimelineTool, ToolStarter } from './tools/tool';
import { CLIP_TOOLS, FIRST_TOOLS } from './tools/tools';

const PRIMARY_BUTTON = 0;
const SECONDARY_BUTTON = 2;

/** What a press would do shows before it: cursor and lit edges go by the same answer as the press. */
export class PointerInput {
  readonly #view: TimelineView;
  readonly #surface: HTMLElement;
  readonly #drag: DragLoop;
  /** Where the pointer last was; null while it is elsewhere. */
  #last: PointerEvent | null = null;

  constructor(view: TimelineView, surface: HTMLElement) {
    this.#view = view;
    this.#surface = surface;
    // The last callback takes back what a press set up: edge scrolling and the tool's cursor.
    this.#drag = new DragLoop(
      surface,
      view.store,
      (event) => pointIn(surface, event),
      () => {
        view.edgeScroll.stop();
        this.#setCursor('default');
        view.requestRedraw();
      },
    );
    surface.addEventListener('pointerdown', (event) => this.#press(event));
    surface.addEventListener('pointermove', (event) => this.#hover(event));
    surface.addEventListener('pointerleave', () => this.#leave());
  }

  /** While a tool is held the view does not follow the playhead. */
  get isHeld(): boolean {
    return this.#drag.isHeld;
  }

  /**
   * With a tool held, the drag loop has to catch up with the moved view. Otherwise the last event
   * is played again, as other things may now lie under the same point.
   */
  followView(): void {
    if (this.isHeld) this.#drag.followView();
    else if (this.#last) this.#hover(this.#last);
  }

  #press(event: PointerEvent): void {
    if (this.isHeld || (event.button !== PRIMARY_BUTTON && event.button !== SECONDARY_BUTTON)) return;
    const { x, y } = pointIn(this.#surface, event);
    const ctrl = event.ctrlKey || event.metaKey;
    // With Ctrl or Meta down the press goes by the plain hit test, and `ctrl` is passed on for the
    // tools to read.
    const hit = ctrl ? plainHitTest(this.#view, x, y) : hitTest(this.#view, x, y);
    const press: Press = { timeline: this.#view, hit, x, y, sec: this.#view.timeAt(x), event, ctrl };
    // The first tools are asked while `picked` still stands; it is cleared only if none of them
    // takes the press. 'done' counts as taking it, though nothing is then held.
    const tool = firstTool(FIRST_TOOLS, press) ?? this.#pressOnClips(press);
    if (tool === null || tool === 'done') return;
    if (tool.cursor) this.#setCursor(tool.cursor);
    this.#view.edgeScroll.press(x, y);
    this.#drag.hold(tool, event);
  }

  #pressOnClips(press: Press): TimelineTool | 'done' | null {
    // The ruler moves the playhead and leaves alone what is picked or selected.
    if (press.hit.zone !== 'ruler') this.#view.store.changeView({ picked: null });
    this.#view.requestRedraw();
    // Asked after the clearing above, so these tools start with nothing picked unless the press
    // was on the ruler.
    return firstTool(CLIP_TOOLS, press);
  }

  #hover(event: PointerEvent): void {
    // Noted even during a drag, so that `followView` has the current place once the tool is let
    // go.
    this.#last = event;
    if (this.isHeld) return;
    const { x, y } = pointIn(this.#surface, event);
    // With Alt down nothing counts as hit: no edge is lit, the scrollbar is not hot and the cursor
    // is 'grab' everywhere.
    const hit = event.altKey ? null : hitTest(this.#view, x, y);
    if (this.#view.scrollbar.setHot(hit?.zone === 'scrollbar')) this.#view.requestRedraw();
    this.#light(hit);
    this.#setCursor(hit ? cursorOver(hit) : 'grab');
  }

  #leave(): void {
    this.#last = null;
    if (this.#view.scrollbar.setHot(false)) this.#view.requestRedraw();
    // A drag may leave the surface, and its lit edge then stays as it is.
    if (!this.isHeld) this.#light(null);
  }

  /** Lights the clip edge or the cross-fade handle that a press would take. */
  #light(hit: TimelineHit | null): void {
    const { overlay } = this.#view;
    const trimEdge = hit && trimEdgeOf(hit);
    const fadeEdge = hit?.zone === 'fadeHandle' ? hit.handle : null;
    // Moves along the same edge end here, without a redraw.
    if (isSameEdge(trimEdge, overlay.trimEdge) && isSameHandle(fadeEdge, overlay.fadeEdge)) return;
    Object.assign(overlay, { trimEdge, fadeEdge });
    this.#view.requestRedraw();
  }

  #setCursor(cursor: Cursor): void {
    this.#surface.style.cursor = cursor;
  }
}

function firstTool(starters: readonly ToolStarter[], press: Press): TimelineTool | 'done' | null {
  // The order of the list is the priority: once a starter answers, those after it are not called.
  for (const start of starters) {
    const tool = start(press);
    if (tool) return tool;
  }
  return null;
}

function cursorOver(hit: TimelineHit): Cursor {
  switch (hit.zone) {
    case 'ruler':
      return hit.caption ? 'pointer' : 'default';
    case 'rowEdge':
    case 'soundLine':
      return 'ns-resize';
    case 'header':
      return hit.track ? 'grab' : 'default';
    case 'fadeHandle':
      return 'ew-resize';
    case 'clipEvent':
      return bandCursor(hit.part);
    case 'tintStrip':
      return hit.band ? bandCursor(hit.band.part) : 'default';
    case 'leftEdge':
    case 'rightEdge':
      // A locked track's edges keep the plain cursor, just as `trimEdgeOf` does not light them.
      return hit.track.locked ? 'default' : 'ew-resize';
    case 'body':
      return hit.track.locked ? 'default' : 'grab';
    default:
      return 'default';
  }
}

function bandCursor(part: BandPart): Cursor {
  return part === 'body' ? 'grab' : 'ew-resize';
}

function trimEdgeOf(hit: TimelineHit): TimelineOverlay['trimEdge'] {
  if (hit.zone !== 'leftEdge' && hit.zone !== 'rightEdge') return null;
  const { clip, track, zone }: ClipHit = hit;
  return track.locked ? null : { clipId: clip.id, edge: zone === 'leftEdge' ? 'left' : 'right' };
}

/**
 * Two nulls count as the same, since both sides then compare as undefined; null and an edge
 * differ.
 */
function isSameEdge(a: TimelineOverlay['trimEdge'], b: TimelineOverlay['trimEdge']): boolean {
  return a?.clipId === b?.clipId && a?.edge === b?.edge;
}

function isSameHandle(a: FadeHandle | null, b: FadeHandle | null): boolean {
  return a?.clipId === b?.clipId && a?.side === b?.side;
}
