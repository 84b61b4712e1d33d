import { isDrawnClip } from '#shared/compose/clipPicture';
import { pictureAt, upcomingPictureClips } from '#shared/compose/pictureLayers';
import type { SeenClip } from '#shared/compose/seenAndHeard';
import type { Clip } from '#shared/types/project';
import { setPreviewMedia } from '../../../grade/previewMedia';
import { LOOK_AHEAD_SEC } from '../../../playback/playbackClock';
import type { Display, Moment, StackedPicture } from './moment';
import { PreviewLayer } from './previewLayer';

/** While the edit plays, the browser begins to draw a picture this long before it is seen. */
const SOON_SEC = 0.3;

/** The pictures from files under the playhead, a layer for each, and the players of those that come next. */
export class FilePictures {
  readonly #root: HTMLElement;
  readonly #onAllSeen: () => void;
  readonly #layers = new Map<string, PreviewLayer>();
  #moment: Moment | null = null;
  #display: Display = { scale: 1, pixelRatio: 1 };
  #shown = new Set<PreviewLayer>();
  #shownClipIds: readonly string[] = [];
  #primed = new Set<PreviewLayer>();
  #replaced = 0;

  constructor(root: HTMLElement, onAllSeen: () => void) {
    this.#root = root;
    this.#onAllSeen = onAllSeen;
  }

  render(pictures: readonly StackedPicture[], moment: Moment, display: Display): void {
    this.#moment = moment;
    this.#display = display;
    this.#handOver(pictures, moment.lap);
    this.#shown = new Set();
    for (const { picture, level } of pictures) {
      const layer = this.#layerFor(picture, moment.lap);
      // While time stands still, pictures come all at once; while it goes on, each as soon as it can.
      layer.holdBack(moment.rate === 0 && !layer.isSeen);
      layer.show(picture, level, display, moment);
      this.#shown.add(layer);
      setPreviewMedia(picture.clip.id, layer.source.media);
    }
    const clipIds = pictures.map(({ picture }) => picture.clip.id);
    for (const id of this.#shownClipIds) if (!clipIds.includes(id)) setPreviewMedia(id, null);
    this.#shownClipIds = clipIds;
    this.#prepare();
  }

  /**
   * A jump to another clip of the same file goes on in the player that is there, loaded or not, which shows it sooner
   * than a new one: dragging the playhead over cuts is as quick as within a clip.
   */
  #handOver(pictures: readonly StackedPicture[], lap: number): void {
    const wanted = new Set(pictures.map(({ picture }) => layerId(picture.clip, lap)));
    for (const { picture } of pictures) {
      const id = layerId(picture.clip, lap);
      if (this.#layers.has(id)) continue;
      for (const [oldId, layer] of this.#layers) {
        if (wanted.has(oldId) || !layer.isShown || !layer.source.fits(picture)) continue;
        this.#layers.delete(oldId);
        this.#layers.set(id, layer);
        break;
      }
    }
  }

  /** Gets the next pictures ready, and lets go of those that are over. */
  #prepare(): void {
    if (!this.#moment) return;
    const { index, sec, rate, startsOverAtSec, lap } = this.#moment;
    const { project } = index;
    const aheadSec = LOOK_AHEAD_SEC * Math.max(1, rate);
    this.#primed = new Set();
    this.#prime(upcomingPictureClips(project, sec, aheadSec, index), this.#moment);
    if (startsOverAtSec !== null && sec + aheadSec > startsOverAtSec) {
      const afterStartSec = sec + aheadSec - startsOverAtSec;
      const next = upcomingPictureClips(project, -0.001, afterStartSec, index);
      this.#prime(next, { ...this.#moment, sec: sec - startsOverAtSec, lap: lap + 1 });
    }
    this.#sweep();
  }

  #prime(upcoming: readonly SeenClip[], moment: Moment): void {
    const { index, sec, rate, lap, isAtRest } = moment;
    // While the playhead is dragged, players that may be needed next would slow down the one that is looked at.
    const isBusy = rate === 0 && !(isAtRest && [...this.#shown].every(({ isSettled }) => isSettled));
    // Films that load side by side would all be late: what comes first is ready first.
    let loadingSec = Infinity;
    for (const seen of upcoming.toSorted(byStart)) {
      const { clip, asset, window, grade } = seen;
      const mayLoad = !isBusy && window.startSec <= loadingSec;
      if (isDrawnClip(clip, asset) || (!mayLoad && !this.#layers.has(layerId(clip, lap)))) continue;
      const layer = this.#layerFor(seen, lap);
      this.#primed.add(layer);
      if (layer.isSeen && this.needsStandIns) continue;
      const isSoon = rate === 0 || window.startSec - sec < SOON_SEC * rate;
      const picture = pictureAt(index.project, clip, asset, window, window.startSec, grade);
      layer.prime(picture, this.#display, moment, isSoon);
      if (asset.kind !== 'image' && !layer.isReady) loadingSec = Math.min(loadingSec, window.startSec);
    }
  }

  #sweep(): void {
    if ([...this.#shown].every(({ isReady }) => isReady)) {
      for (const layer of this.#shown) layer.holdBack(false);
    }
    for (const [id, layer] of this.#layers) {
      if (this.#shown.has(layer)) continue;
      if (layer.isSeen && this.needsStandIns) {
        layer.stepBack();
      } else if (this.#primed.has(layer)) {
        layer.hide();
      } else {
        layer.dispose();
        this.#layers.delete(id);
      }
    }
    if (!this.needsStandIns) this.#onAllSeen();
  }

  /** What was on screen stays, as it is, until all that takes its place is there: nothing flashes in between. */
  get needsStandIns(): boolean {
    return [...this.#shown].some(({ isSeen }) => !isSeen);
  }

  #layerFor(seen: Pick<SeenClip, 'clip' | 'asset' | 'grade'>, lap: number): PreviewLayer {
    const id = layerId(seen.clip, lap);
    const before = this.#layers.get(id);
    if (before?.source.fits(seen)) return before;
    const layer = new PreviewLayer(this.#root, seen, () => this.#prepare());
    this.#layers.set(id, layer);
    // The old layer stays on screen until the new one is there.
    if (before) this.#layers.set(`${id} ${++this.#replaced}`, before);
    return layer;
  }
}

function layerId(clip: Clip, lap: number): string {
  return `${lap} ${clip.id}`;
}

function byStart(one: SeenClip, other: SeenClip): number {
  return one.window.startSec - other.window.startSec;
}
