/*
 * Keeps a drawn layer for each clip and changes them in two steps. `render` shows the current
 * drawings and moves layers no longer wanted behind, still visible. `letGo` then removes those, so
 * the caller decides when the old pictures may vanish.
 */
import { motionOf } from '#shared/compose/clipPicture';
import { upcomingPictureClips } from '#shared/compose/pictureLayers';
import { motionImage } from '../../../drawn/motionImages';
import { LOOK_AHEAD_SEC } from '../../../playback/playbackClock';
import { DrawnLayer } from './drawnLayer';
import type { Display, Moment, StackedDrawing } from './moment';

/** The pictures under the playhead that the program draws itself, a layer for each. */
export class DrawnPictures {
  readonly #root: HTMLElement;
  readonly #layers = new Map<string, DrawnLayer>();
  #gone = new Set<string>();

  constructor(root: HTMLElement) {
    this.#root = root;
  }

  render(drawings: readonly StackedDrawing[], moment: Moment, display: Display): void {
    const { index, sec, rate, selectedClipIds } = moment;
    // Starts with every layer there is; the loop takes out those still in use. Layers not yet let
    // go are thus found again by the next render.
    this.#gone = new Set(this.#layers.keys());
    for (const stacked of drawings) {
      const { id } = stacked.picture.clip;
      const layer = this.#layers.get(id) ?? new DrawnLayer(this.#root);
      this.#layers.set(id, layer);
      this.#gone.delete(id);
      // The box shows only while time stands still.
      const isBoxShown = rate === 0 && selectedClipIds.includes(id);
      layer.show(stacked, index.project.canvas, display, isBoxShown);
    }
    for (const id of this.#gone) this.#layers.get(id)?.stepBack();
    for (const { clip, asset } of upcomingPictureClips(index.project, sec, LOOK_AHEAD_SEC, index)) {
      // Called ahead for its effect alone, as the result is dropped here; the layer asks for the
      // image again when it is shown.
      if (motionOf(clip, asset)) motionImage(asset);
    }
  }

  /** Takes away what was on screen before. */
  letGo(): void {
    for (const id of this.#gone) {
      this.#layers.get(id)?.dispose();
      this.#layers.delete(id);
    }
    this.#gone.clear();
  }
}
