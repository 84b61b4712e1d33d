import './timeline.css';
import { pointIn } from '#desktop/page/zoom';
import type { TimeRange } from '#shared/project/time';
import { typedField } from '../../parts/inlineField';
import type { PlaybackClock } from '../../playback/playbackClock';
import type { Change } from '../../state/change';
import type { EditedTimeline } from '../../state/editContext';
import { resetOnLoad } from '../../state/loadResets';
import type { ProjectStore } from '../../state/projectStore';
import { onSpectrumLoaded } from '../../state/spectra';
import { onWaveformLoaded } from '../../state/waveforms';
import { isWideLayout, onLayoutChange } from '../layout/canvasLayout';
import { CaptionRowKeys } from './captionStrip/captionKeys';
import { attachClicks } from './clicks';
import { onFilmstripLoaded, onThumbnailLoaded } from './drawing/clipMedia';
import { DangerHighlight } from './drawing/danger';
import { forgetFittedNames } from './drawing/fittedName';
import { GROUND_LAYERS, MARK_LAYERS } from './drawing/layers';
import { drawLayers, type Picture } from './drawing/picture';
import { drawStaleRows } from './drawing/staleRows';
import { refreshTimelineTheme, timelineTheme } from './drawing/theme';
import { TrackHeaderKeys } from './headerKeys';
import {
  lanesTop,
  syncEmptyTracks,
  TimelineLayout,
  type TimelineViewport,
  totalTracksHeight,
  trackHeightOf,
  trackTop,
  usualTrackHeight,
  xToTime,
} from './layout';
import {
  FOLLOW_MARGIN_TICKS,
  followScrollX,
  MAX_PPS,
  MIN_PPS,
  minorTickSec,
  pageJump,
  rangeWellInView,
  viewForRange,
} from './navigation';
import { emptyOverlay } from './overlay';
import { PointerInput } from './pointerInput';
import { TimelineScrollbar } from './scrollbar';
import { SCROLLBAR_HEIGHT } from './scrollbarGeometry';
import { Surfaces } from './surfaces';
import { TintRowKeys } from './tintStrip/tintKeys';
import { attachDropHandler } from './tools/drops';
import { EdgeScroll } from './tools/edgeScroll';
import { cutNear } from './tools/snapping';
import type { TimelineContext } from './tools/tool';
import { attachWheel } from './wheel';

const { headerWidth, captionRowHeight, tintRowHeight, trackHeight } = TimelineLayout;
const START_PPS = 80;
/** Zooming is over when no further step has come for this long. */
const ZOOM_REST_MS = 120;

/**
 * The window's timeline: what part of the edit is in view, and when it is drawn. It draws at most once per display
 * refresh, and the clips only when something other than the playhead has changed.
 */
export class TimelineView implements EditedTimeline, TimelineContext {
  readonly element: HTMLElement;
  readonly store: ProjectStore;
  readonly viewport: TimelineViewport = {
    scrollX: 0,
    scrollY: 0,
    pixelsPerSecond: START_PPS,
    newTrackRows: true,
    defaultTrackHeight: trackHeight,
    emptyTracks: new Set(),
  };
  readonly overlay = emptyOverlay();
  readonly scrollbar: TimelineScrollbar;
  readonly edgeScroll = new EdgeScroll(this, () => this.followPointer());
  readonly danger: DangerHighlight;
  /** Set at start-up. */
  onDeleteTrack: ((trackId: string) => void) | null = null;
  onOpenStoryboard: ((assetId: string) => void) | null = null;
  readonly #clock: PlaybackClock;
  readonly #surfaces: Surfaces;
  readonly #pointer: PointerInput;
  readonly #headerKeys: TrackHeaderKeys;
  readonly #captionKeys: CaptionRowKeys;
  readonly #tintKeys: TintRowKeys;
  #isRedrawQueued = false;
  #isGroundStale = true;
  /** While the ground is not stale as a whole: the tracks whose clips have changed on it. */
  readonly #staleTracks = new Set<string>();
  #drawnRowsHeight = 0;
  #lastPlayheadSec = 0;
  /** Whether the view has gone along with the playhead since playing began. */
  #followsPlay = false;
  /** The timer that runs while the view zooms. */
  #zoomRest = 0;

  constructor(root: HTMLElement, store: ProjectStore, clock: PlaybackClock) {
    this.element = root;
    this.store = store;
    this.#clock = clock;
    const redraw = () => this.requestRedraw();
    this.#surfaces = new Surfaces(root, redraw, () => {
      this.#fitRows();
      this.#isGroundStale = true;
      this.#draw();
    });
    this.scrollbar = new TimelineScrollbar(store, this.viewport, redraw);
    clock.firstVisibleSec = () => this.viewport.scrollX;
    this.danger = new DangerHighlight(() => this.requestMarks());
    this.#pointer = new PointerInput(this, this.#surfaces.top);
    attachWheel(this, this.#surfaces.top);
    attachClicks(this, this.#surfaces.top);
    this.#headerKeys = new TrackHeaderKeys(this, this.#surfaces.top);
    this.#captionKeys = new CaptionRowKeys(this, this.#surfaces.top);
    this.#tintKeys = new TintRowKeys(this, this.#surfaces.top);
    attachDropHandler(root, this, (event) => pointIn(root, event));

    onLayoutChange(() => this.#fitRows());
    clock.onStateChange(() => {
      this.#followsPlay &&= clock.isPlaying;
    });
    this.#fitRows();
    // Three quarters of an hour leave a speck of the short clip that comes after them.
    resetOnLoad(() => Object.assign(this.viewport, { scrollX: 0, scrollY: 0, pixelsPerSecond: START_PPS }));
    store.subscribe((change) => this.#followStore(change));
    this.#followStore('document');
    for (const onLoaded of [onWaveformLoaded, onSpectrumLoaded, onFilmstripLoaded, onThumbnailLoaded]) {
      onLoaded(redraw);
    }
    this.refreshTheme();
    void document.fonts.ready.then(() => {
      forgetFittedNames();
      redraw();
    });
  }

  get width(): number {
    return this.#surfaces.width;
  }

  get height(): number {
    return this.#surfaces.height;
  }

  // Moving the view

  /** Without an anchor the middle of the lanes stays where it is. */
  zoomBy(factor: number, anchorX = headerWidth + this.#lanesWidth / 2): void {
    const { viewport } = this;
    const anchorSec = xToTime(anchorX, viewport);
    viewport.pixelsPerSecond = Math.min(MAX_PPS, Math.max(MIN_PPS, viewport.pixelsPerSecond * factor));
    this.#scrollTo(anchorSec - (anchorX - headerWidth) / viewport.pixelsPerSecond);
    clearTimeout(this.#zoomRest);
    this.#zoomRest = window.setTimeout(() => {
      this.#zoomRest = 0;
      this.requestRedraw();
    }, ZOOM_REST_MS);
    this.requestRedraw();
  }

  showRange(startSec: number, endSec: number): void {
    if (rangeWellInView(startSec, endSec, this.viewport, this.#lanesWidth)) return;
    const { pixelsPerSecond, scrollX } = viewForRange(startSec, endSec, this.#lanesWidth, MIN_PPS, MAX_PPS);
    this.viewport.pixelsPerSecond = pixelsPerSecond;
    this.#scrollTo(scrollX);
    this.requestRedraw();
  }

  visibleRange(): TimeRange {
    const { scrollX } = this.viewport;
    return { startSec: scrollX, endSec: scrollX + this.#visibleSec };
  }

  cutNear(sec: number): number {
    return cutNear(this, sec);
  }

  shiftView(deltaSec: number): void {
    if (!this.#isInView(this.#lastPlayheadSec)) return;
    this.#scrollTo(this.viewport.scrollX + deltaSec);
    this.#isGroundStale = true;
  }

  scrollTimeBy(px: number): void {
    this.#scrollTo(this.viewport.scrollX + px / this.viewport.pixelsPerSecond);
    this.requestRedraw();
  }

  scrollRowsBy(px: number): void {
    this.#scrollRowsTo(this.viewport.scrollY + px);
    this.requestRedraw();
  }

  /** Moves the playhead and the view together by what is in view. */
  pagePlayhead(forward: boolean): void {
    const { store, viewport } = this;
    const next = pageJump(
      store.playheadSec,
      viewport.scrollX,
      this.#visibleSec,
      store.timelineDurationSec(),
      forward,
    );
    this.#scrollTo(next.scrollX);
    this.requestRedraw();
    store.setPlayhead(next.playheadSec);
  }

  /** Also a playhead that has not moved while the view was elsewhere. */
  showPlayhead(): void {
    this.#lastPlayheadSec = Number.NaN;
    this.#followsPlay = false;
    this.requestMarks();
  }

  /** Brings the track's first clip into view. */
  revealTrackContent(trackId: string): void {
    this.revealClip(this.store.clipsOnTrack(trackId)[0]?.id);
  }

  revealSelection(): void {
    this.revealClip(this.store.selectedClipIds[0]);
  }

  /** Brings the clip's start into view. */
  revealClip(clipId = ''): void {
    const { store, viewport } = this;
    const clip = store.index().clip(clipId);
    if (!clip) return;
    const { trackId, timelineStartSec: startSec } = clip;
    if (startSec < viewport.scrollX || startSec > viewport.scrollX + 0.9 * this.#visibleSec) {
      viewport.scrollX = Math.max(0, startSec - 0.1 * this.#visibleSec);
    }
    const { topPx, sparePx } = this.#rowPlace(trackId);
    if (topPx < viewport.scrollY || topPx > viewport.scrollY + sparePx) {
      this.#scrollRowsTo(topPx - Math.min(trackHeight, Math.max(0, sparePx / 2)));
    }
    this.requestRedraw();
  }

  /** Scrolls just as far as it takes to see the whole row. */
  showRow(trackId: string): void {
    const { topPx, sparePx } = this.#rowPlace(trackId);
    this.#scrollRowsTo(Math.min(topPx, Math.max(this.viewport.scrollY, topPx - sparePx)));
    this.requestRedraw();
  }

  /** Where the row begins below the first one, and how much of the view it leaves to others. */
  #rowPlace(trackId: string): { topPx: number; sparePx: number } {
    const { store, viewport } = this;
    const { tracks } = store.project;
    const at = tracks.findIndex(({ id }) => id === trackId);
    return {
      topPx: trackTop(tracks, at, viewport) + viewport.scrollY - lanesTop(viewport),
      sparePx: this.#rowsHeight - trackHeightOf(trackId, viewport),
    };
  }

  /** What is held stays under a pointer that the view has moved away from; else what lies there now lights up. */
  followPointer(): void {
    this.#pointer.followView();
  }

  clampScroll(): void {
    this.scrollbar.clampScroll(this.width);
  }

  maxScrollY(): number {
    return Math.max(0, totalTracksHeight(this.store.project.tracks, this.viewport) - this.#rowsHeight);
  }

  timeAt(x: number): number {
    return xToTime(x, this.viewport);
  }

  // Drawing

  flashAt(sec: number): void {
    const isRunning = this.overlay.flash !== null;
    this.overlay.flash = { sec, startMs: performance.now() };
    const goOn = () => {
      this.requestMarks();
      if (this.overlay.flash) requestAnimationFrame(goOn);
    };
    if (!isRunning) goOn();
  }

  refreshTheme(): void {
    refreshTimelineTheme();
    this.requestRedraw();
  }

  /** Draws everything anew at the next display refresh. */
  requestRedraw(): void {
    this.#isGroundStale = true;
    this.requestMarks();
  }

  /** Draws only what lies over the clips anew. */
  requestMarks(): void {
    if (this.#isRedrawQueued) return;
    this.#isRedrawQueued = true;
    requestAnimationFrame(() => {
      this.#isRedrawQueued = false;
      this.#draw();
    });
  }

  #draw(): void {
    const { store, viewport, overlay, danger, scrollbar } = this;
    const surfaces = this.#surfaces;
    if (surfaces.followScreen()) this.#isGroundStale = true;
    this.#scrollRowsTo(viewport.scrollY);
    this.#followPlayhead();
    const picture = (ctx: CanvasRenderingContext2D): Picture => ({
      ctx,
      store,
      viewport,
      overlay,
      danger,
      scrollbar,
      index: store.index(),
      theme: timelineTheme(),
      width: surfaces.width,
      height: surfaces.height,
      scale: surfaces.scale,
      isZooming: this.#zoomRest !== 0,
      band: { top: 0, bottom: surfaces.height },
    });
    const rowsHeight = totalTracksHeight(store.project.tracks, viewport);
    if (this.#isGroundStale || rowsHeight !== this.#drawnRowsHeight) {
      this.#isGroundStale = false;
      this.#drawnRowsHeight = rowsHeight;
      surfaces.clear(surfaces.ground);
      drawLayers(picture(surfaces.ground), GROUND_LAYERS);
      this.#headerKeys.layout();
      this.#captionKeys.layout();
      this.#tintKeys.layout();
    } else if (this.#staleTracks.size > 0) {
      drawStaleRows(picture(surfaces.ground), this.#staleTracks);
    }
    this.#staleTracks.clear();
    surfaces.clear(surfaces.marks);
    drawLayers(picture(surfaces.marks), MARK_LAYERS);
  }

  #followStore(change: Change): void {
    const { store } = this;
    if (change === 'playhead') {
      this.requestMarks();
      return;
    }
    const { playheadSec, playheadTakenToSec } = store;
    const isTakenAlong = change !== 'window' && playheadSec === playheadTakenToSec;
    // Whoever edits far from the playhead stays there when it goes along with its picture.
    if (isTakenAlong && !this.#isInView(this.#lastPlayheadSec)) {
      this.#lastPlayheadSec = playheadSec;
    }
    syncEmptyTracks(store.project.tracks, store, this.viewport);
    const captionRow = store.captions().length > 0 ? captionRowHeight : 0;
    const isMoved = captionRow !== this.viewport.captionRow;
    this.viewport.captionRow = captionRow;
    this.viewport.tintRow = store.project.tint ? tintRowHeight : 0;
    // The copies of sound after the end stand on other rows too.
    if (typeof change === 'string' || isMoved || store.view.wrapMode === 'end') {
      this.requestRedraw();
      return;
    }
    for (const id of change) this.#staleTracks.add(id);
    this.requestMarks();
  }

  /**
   * Only a playhead that moves is followed: a view that was moved away from a still one stays there. One that was moved
   * away from a playing one stays until that comes by. What is being typed stays in its place, and the playhead is
   * followed from there afterwards.
   */
  #followPlayhead(): void {
    const { playheadSec } = this.store;
    const lastSec = this.#lastPlayheadSec;
    if (playheadSec === lastSec || typedField(this.element)) return;
    this.#lastPlayheadSec = playheadSec;
    if (this.#pointer.isHeld) return;
    if (this.#followsPlay && !this.#isInView(lastSec)) return;
    this.#followsPlay = this.#clock.isPlaying;
    const { scrollX, pixelsPerSecond } = this.viewport;
    const marginSec = FOLLOW_MARGIN_TICKS * minorTickSec(pixelsPerSecond);
    const next = followScrollX(playheadSec, scrollX, this.#visibleSec, marginSec);
    if (next === null) return;
    this.#scrollTo(next);
    this.#isGroundStale = true;
  }

  #isInView(sec: number): boolean {
    const { startSec, endSec } = this.visibleRange();
    return sec >= startSec && sec <= endSec;
  }

  #fitRows(): void {
    this.viewport.defaultTrackHeight = usualTrackHeight(this.height, isWideLayout());
    this.requestRedraw();
  }

  #scrollTo(sec: number): void {
    this.viewport.scrollX = Math.max(0, sec);
    this.clampScroll();
  }

  #scrollRowsTo(px: number): void {
    this.viewport.scrollY = Math.min(this.maxScrollY(), Math.max(0, px));
  }

  get #lanesWidth(): number {
    return this.width - headerWidth;
  }

  get #visibleSec(): number {
    return Math.max(0, this.#lanesWidth) / this.viewport.pixelsPerSecond;
  }

  /** The room for the rows between the strips and the scrollbar. */
  get #rowsHeight(): number {
    return this.height - lanesTop(this.viewport) - SCROLLBAR_HEIGHT;
  }
}
