/*
 * Lays the picture of a neighbouring event over the preview's frame while the onion keys ask for
 * one. Store changes, key changes and size changes of the frame all lead to the same render step,
 * which works out the target anew from the project, the playhead and the held direction. A target
 * that is found becomes a picture, is announced once, and goes to a preview layer that is kept for
 * as long as it fits.
 */
import './onionSkin.css';
import { type PictureAt, pictureAt } from '#shared/compose/pictureLayers';
import { formatTimecode } from '#shared/words';
import { make } from '../../../parts/make';
import { appSetting } from '../../../state/appSettingsStore';
import { ports } from '../../../state/ports';
import type { ProjectStore } from '../../../state/projectStore';
import { PreviewLayer } from '../layers/previewLayer';
import type { PreviewSurface } from '../pointer/previewSurface';
import { findOnionKey, type OnionTarget } from './findOnionKey';
import { heldOnion, type OnionKey, onOnionKeysChange } from './onionKeys';

/** While Ctrl is held, the picture that a neighbouring event settles into shines through. */
export class OnionSkinLayer {
  readonly #view: PreviewSurface;
  readonly #store: ProjectStore;
  readonly #root = make('div', 'onion-skin');
  /** Made when something is first shown. */
  #layer: PreviewLayer | null = null;
  /**
   * Direction, clip and time of the last announcement. Hiding empties it, so that the same target
   * is announced again when it is next shown.
   */
  #lastTarget = '';

  constructor(view: PreviewSurface, store: ProjectStore) {
    this.#view = view;
    this.#store = store;
    this.#root.hidden = true;
    view.frame.append(this.#root);
    store.subscribe(() => this.#render());
    onOnionKeysChange(() => this.#render());
    // Some keys that are pressed with Ctrl change the size of everything.
    new ResizeObserver(() => this.#render()).observe(view.frame);
  }

  #render(): void {
    const dir = heldOnion();
    // With no key held there is work only if a picture is still on show and has to be hidden.
    if (!dir && this.#root.hidden) return;
    const target = dir && findOnionKey(this.#store.project, this.#store.playheadSec, dir);
    const picture = target && this.#pictureOf(target);
    this.#root.hidden = !picture;
    if (!picture) {
      this.#layer?.hide();
      this.#lastTarget = '';
      return;
    }
    this.#tell(dir, target);
    this.#root.style.opacity = String(appSetting('onionOpacity') / 100);
    const display = { scale: this.#view.displayScale, pixelRatio: devicePixelRatio };
    // The moment is the target's own time at rate 0, not the playhead's, so the layer gets a still
    // of the neighbour.
    const moment = { index: this.#store.index(), sec: target.timeSec, rate: 0, isAtRest: true };
    this.#layerOf(picture).show(picture, 1, display, moment);
  }

  /** The clip's file alone at its place: without colours, key and fades. */
  #pictureOf({ clipId, timeSec }: OnionTarget): PictureAt | null {
    const index = this.#store.index();
    const clip = index.clip(clipId);
    const asset = clip && index.asset(clip.assetId);
    if (!asset) return null;
    const picture = pictureAt(index.project, clip, asset, index.window(clip), timeSec);
    // The overrides have to follow the spread to win. How far the picture shines through is set on
    // the root element instead.
    return { ...picture, opacity: 1, black: 0, backdrop: null, key: null };
  }

  #tell(dir: OnionKey, { clipId, timeSec }: OnionTarget): void {
    const key = `${dir} ${clipId} ${timeSec}`;
    if (key === this.#lastTarget) return;
    this.#lastTarget = key;
    const side = dir === 'prev' ? 'before' : 'after';
    const at = formatTimecode(timeSec, this.#store.project.canvas.fps);
    // Ctrl is held for shortcuts, too: what one was refused for stays readable.
    ports.feedback.news(`Onion skin: the end of the event ${side} the playhead, at ${at}.`);
  }

  #layerOf(picture: PictureAt): PreviewLayer {
    // With no layer yet the chain gives undefined, so the first picture makes one, too.
    if (!this.#layer?.source.fits(picture)) {
      this.#layer?.dispose();
      this.#layer = new PreviewLayer(this.#root, picture, () => {});
    }
    return this.#layer;
  }
}
