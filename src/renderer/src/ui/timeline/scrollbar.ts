/*
 * Turns the time scroll position into a draggable bar and keeps that position within bounds. The
 * scroll position lives in the viewport object shared with the timeline view, so dragging and
 * clamping write straight into it and drawing reads it back. Every limit and thumb size comes from
 * two figures, the extent of the edit and the seconds that fit beside the headers, which are
 * worked out anew on each call. A press returns a tool whose moves scroll and whose end lets go of
 * the thumb.
 */
import { stopSec } from '#shared/compose/endWrap';
import type { ProjectStore } from '../../state/projectStore';
import type { Picture } from './drawing/picture';
import { vGradient } from './drawing/shapes';
import { TimelineLayout, type TimelineViewport } from './layout';
import { isOnScrollbar, maxScrollX, SCROLLBAR_HEIGHT, secPerThumbPx, thumbRect } from './scrollbarGeometry';
import type { TimelineTool } from './tools/tool';

const { headerWidth } = TimelineLayout;
const TILE_TOP = 3;
const TILE_HEIGHT = 9;

/** The bar at the bottom of the lanes, and the one place that says how far the view may scroll in time. */
export class TimelineScrollbar {
  readonly #store: ProjectStore;
  readonly #viewport: TimelineViewport;
  readonly #requestRedraw: () => void;
  #hot = false;
  #held = false;

  constructor(store: ProjectStore, viewport: TimelineViewport, requestRedraw: () => void) {
    this.#store = store;
    this.#viewport = viewport;
    this.#requestRedraw = requestRedraw;
  }

  contains(x: number, y: number, surfaceHeight: number): boolean {
    return isOnScrollbar(x, y, surfaceHeight);
  }

  /** Whether the pointer is over the bar; answers whether that is new. */
  setHot(hot: boolean): boolean {
    const changed = hot !== this.#hot;
    this.#hot = hot;
    return changed;
  }

  /**
   * Needed after any change of scroll, zoom or extent, since the limit depends on all of them.
   * With 60 s of extent and 20 s visible the content is 70 s, so scrollX ends between 0 and 50.
   */
  clampScroll(surfaceWidth: number): void {
    const limitSec = maxScrollX(this.extentSec(), this.visibleSec(surfaceWidth));
    this.#viewport.scrollX = Math.min(limitSec, Math.max(0, this.#viewport.scrollX));
  }

  /** A press beside the thumb first brings its middle under the pointer. */
  startDrag(x: number, surfaceWidth: number): TimelineTool {
    const railW = surfaceWidth - headerWidth;
    const visibleSec = this.visibleSec(surfaceWidth);
    const extentSec = this.extentSec();
    const { scrollX } = this.#viewport;
    const thumb = thumbRect(scrollX, visibleSec, extentSec, headerWidth, railW);
    // The rate is fixed at the press. A 700 px rail with 20 s visible of 70 s has a 200 px thumb
    // and 500 px of travel for 50 s, so each pixel scrolls 0.1 s. It is 0 when the thumb fills the
    // rail, and a drag then moves nothing.
    const secPerPx = secPerThumbPx(scrollX, visibleSec, extentSec, railW);
    const scrollTo = (sec: number) => {
      this.#viewport.scrollX = sec;
      this.clampScroll(surfaceWidth);
      this.#requestRedraw();
    };
    const isOnThumb = x >= thumb.x && x <= thumb.x + thumb.width;
    this.#held = true;
    scrollTo(isOnThumb ? scrollX : scrollX + (x - (thumb.x + thumb.width / 2)) * secPerPx);
    // Read back after clamping, so the drag starts from where the view really went. Moves are
    // measured from the press and not added up, so going past an end leaves no error behind.
    const startSec = this.#viewport.scrollX;
    return {
      onMove: (toX) => scrollTo(startSec + (toX - x) * secPerPx),
      onEnd: () => {
        this.#held = false;
        this.#requestRedraw();
      },
    };
  }

  draw({ ctx, width, height, theme }: Picture): void {
    const top = height - SCROLLBAR_HEIGHT;
    const railW = width - headerWidth;
    ctx.fillStyle = theme.housingBottom;
    ctx.fillRect(0, top, headerWidth, SCROLLBAR_HEIGHT);
    ctx.fillStyle = vGradient(ctx, top, SCROLLBAR_HEIGHT, theme.wellTop, theme.wellBottom);
    ctx.fillRect(headerWidth, top, railW, SCROLLBAR_HEIGHT);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.7)';
    ctx.fillRect(headerWidth, top, railW, 1);

    const thumb = thumbRect(
      this.#viewport.scrollX,
      this.visibleSec(width),
      this.extentSec(),
      headerWidth,
      railW,
    );
    // Held counts as well, so the thumb stays lit when a drag strays off the bar.
    const isLit = this.#hot || this.#held;
    const [tileTop, tileBottom] = isLit
      ? [theme.tileLitTop, theme.tileLitBottom]
      : [theme.tileTop, theme.tileBottom];
    const x = thumb.x + 1;
    const y = top + TILE_TOP;
    const tileWidth = thumb.width - 2;
    ctx.fillStyle = vGradient(ctx, y, TILE_HEIGHT, tileTop, tileBottom);
    ctx.fillRect(x, y, tileWidth, TILE_HEIGHT);
    ctx.fillStyle = 'rgba(255, 255, 255, 0.08)';
    ctx.fillRect(x, y, tileWidth, 1);
    if (!isLit) return;
    ctx.strokeStyle = theme.accent;
    ctx.lineWidth = 1;
    // The half pixel insets keep the 1 px stroke wholly inside the tile's edges.
    ctx.strokeRect(x + 0.5, y + 0.5, tileWidth - 1, TILE_HEIGHT - 1);
  }

  /** To where playback runs, or to a playhead beyond it. */
  extentSec(): number {
    const { view, playheadSec } = this.#store;
    return Math.max(stopSec(this.#store.timelineDurationSec(), view.wrapMode === 'end'), playheadSec);
  }

  /**
   * A surface narrower than the headers gives 0 and not a negative span.
   */
  visibleSec(surfaceWidth: number): number {
    return Math.max(0, surfaceWidth - headerWidth) / this.#viewport.pixelsPerSecond;
  }
}
