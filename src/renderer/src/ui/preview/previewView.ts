import './preview.css';
import type { Clip } from '#shared/types/project';
import { onMotionImageReady } from '../../drawn/motionImages';
import { onLookLutsChanged } from '../../grade/lookLutCache';
import { setPreviewFrame } from '../../grade/previewMedia';
import { make } from '../../parts/make';
import { onAnimationLoaded } from '../../playback/animations';
import type { PlaybackClock } from '../../playback/playbackClock';
import type { ProjectStore } from '../../state/projectStore';
import { PreviewCompositor } from './compositor';
import { EventsBeingSet } from './eventsBeingSet';

/** Free on every side of the frame, in layout pixels. */
const MARGIN_PX = 12;

/** The canvas with the picture under the playhead, as large as its panel lets it be. */
export class PreviewView {
  /** The canvas on screen; overlays go into it, over the pictures. */
  readonly frame = make('div', 'preview-frame');
  /** The panel's area around the frame. */
  readonly stage = make('div', 'preview-stage', this.frame);
  /** Layout pixels for each canvas pixel. */
  displayScale = 1;
  /** The time whose place and look a clip has at the playhead. */
  readonly lookSecOf: (clip: Clip) => number;
  readonly #ownSecOf: (clip: Clip) => number;
  readonly #store: ProjectStore;
  readonly #clock: PlaybackClock;
  readonly #compositor: PreviewCompositor;
  #stageWidth = 0;
  #stageHeight = 0;
  /** The page's own, which layout pixels do not count. */
  #zoom = 1;

  constructor(root: HTMLElement, store: ProjectStore, clock: PlaybackClock) {
    this.#store = store;
    this.#clock = clock;
    const { lookSecOf, ownSecOf } = new EventsBeingSet(store, clock);
    this.lookSecOf = lookSecOf;
    this.#ownSecOf = ownSecOf;
    this.#compositor = new PreviewCompositor(this.frame);
    root.replaceChildren(this.stage);
    setPreviewFrame(this.frame);

    // Its size is noted when it changes: asking at every display refresh would make the browser lay out the page.
    new ResizeObserver(() => {
      this.#measureStage();
      this.render();
    }).observe(this.stage);
    store.subscribe(() => this.render());
    clock.onStateChange(() => this.render());
    onMotionImageReady(() => this.render());
    onAnimationLoaded(() => this.render());
    onLookLutsChanged(() => this.render());
    this.#measureStage();
    this.render();
  }

  render(): void {
    this.#layOut();
    const { playheadSec, view } = this.#store;
    const { selectedClipIds, matteClipId, skinTrackId } = view;
    const { mediaRate, startsOver } = this.#clock;
    const moment = {
      index: this.#store.index(),
      sec: playheadSec,
      rate: mediaRate,
      startsOverAtSec: mediaRate > 0 && startsOver ? this.#store.timelineDurationSec() : null,
      lap: this.#clock.lap,
      isAtRest: this.#clock.isAtRest,
      selectedClipIds,
      lookSecOf: this.lookSecOf,
      ownSecOf: this.#ownSecOf,
    };
    const pixelRatio = devicePixelRatio * this.#zoom;
    this.#compositor.render(moment, { scale: this.displayScale, pixelRatio, matteClipId, skinTrackId });
  }

  #measureStage(): void {
    const { clientWidth, clientHeight } = this.stage;
    // Panels that change places leave the page for a moment.
    if (clientWidth === 0 || clientHeight === 0) return;
    this.#stageWidth = clientWidth;
    this.#stageHeight = clientHeight;
    this.#zoom = this.stage.getBoundingClientRect().width / this.#stageWidth || 1;
  }

  #layOut(): void {
    const { width, height } = this.#store.project.canvas;
    this.displayScale = frameScale(this.#stageWidth, this.#stageHeight, width, height);
    const { style } = this.frame;
    style.width = `${wholePixels(width * this.displayScale)}px`;
    style.height = `${wholePixels(height * this.displayScale)}px`;
  }
}

/** What rounding left just below a whole number is that number. */
function wholePixels(length: number): number {
  return Math.floor(length + 1e-6);
}

/** The largest that fits into the stage with its margins. */
export function frameScale(stageW: number, stageH: number, canvasW: number, canvasH: number): number {
  const room = (length: number) => Math.max(1, length - 2 * MARGIN_PX);
  return Math.min(room(stageW) / canvasW, room(stageH) / canvasH);
}
