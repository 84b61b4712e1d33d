import type { PictureAt } from '#shared/compose/pictureLayers';
import { BEHIND, type Display, type PictureMoment } from './moment';
import { PictureGrade } from './pictureGrade';
import { placeElement } from './placeElement';
import type { PictureSource, Shown } from './sources/pictureSource';
import { sourceFor } from './sources/sourceFor';

/**
 * A layer out of sight lies on top and is too faint to change a pixel. Were it hidden or covered, the browser would
 * not draw its video, and might show an old picture when it comes into sight.
 */
const FAINT = 0.001;
const ON_TOP = 1000;

type Sight =
  /** The layer doesn't belong on screen. */
  | 'hidden'
  /** The layer belongs on screen, and waits for its picture or for the other layers. */
  | 'waiting'
  /** The browser is bringing the picture up. */
  | 'appearing'
  | 'seen';

/** One clip's picture from a file, out of sight until the clip is on screen and the picture is there. */
export class PreviewLayer {
  readonly source: PictureSource;
  readonly #onSettled: () => void;
  readonly #root = document.createElement('div');
  readonly #grade: PictureGrade;
  #refresh = 0;
  #level = 0;
  #opacity = 1;
  #picture: 'coming' | 'there' | 'failed' = 'coming';
  #sight: Sight = 'hidden';
  #isHeldBack = false;

  constructor(parent: HTMLElement, shown: Shown, onSettled: () => void) {
    this.#onSettled = onSettled;
    this.source = sourceFor(shown, {
      onPicture: () => {
        this.#picture = 'there';
        this.#updateSight();
      },
      onFailure: () => {
        this.#picture = 'failed';
        onSettled();
      },
      onSettled: () => this.#noteSettled(),
    });
    const { media } = this.source;
    media.className = 'preview-media';
    this.#root.className = 'preview-layer';
    this.#root.append(media);
    this.#grade = new PictureGrade(this.#root, media, () => {
      this.#updateSight();
      this.#noteSettled();
    });
    this.#updateSight();
    parent.append(this.#root);
  }

  /** Whether the layer belongs on screen, or stays there until another one takes its place. */
  get isShown(): boolean {
    return this.#sight !== 'hidden';
  }

  /** Whether the picture is on screen, or never will be. */
  get isSeen(): boolean {
    return this.#sight === 'seen' || this.#picture === 'failed';
  }

  /** Whether the other layers need not wait for this one. */
  get isReady(): boolean {
    return this.#isInSight || this.#picture === 'failed' || this.#canBeSeen;
  }

  /** Whether what is on screen is the moment that was asked for last. */
  get isSettled(): boolean {
    return this.isSeen && !this.source.isSeeking && this.#grade.isSettled;
  }

  /** Keeps a layer that is out of sight from coming into sight. */
  holdBack(isHeldBack: boolean): void {
    if (isHeldBack === this.#isHeldBack) return;
    this.#isHeldBack = isHeldBack;
    this.#updateSight();
  }

  /**
   * Waits on the picture that will show first, graded and all. Where there is no graphics card, each layer that the
   * browser draws costs much, so only one that is due soon is brought up.
   */
  prime(picture: PictureAt, display: Display, moment: PictureMoment, isSoon: boolean): void {
    this.#root.style.visibility = isSoon ? '' : 'hidden';
    this.#load(picture, display, { ...moment, sec: picture.window.startSec, rate: 0, isAtRest: false });
  }

  show(picture: PictureAt, level: number, display: Display, moment: PictureMoment): void {
    this.#root.style.visibility = '';
    this.#level = level;
    this.#opacity = picture.opacity;
    placeElement(this.source.media, picture.rect, picture.rotationDeg, display.scale);
    this.#load(picture, display, moment);
    if (this.#sight === 'hidden') this.#sight = 'waiting';
    this.#updateSight();
  }

  /** Leaves the picture on screen, standing still, behind the one that takes its place. */
  stepBack(): void {
    this.source.pause?.();
    this.#root.style.zIndex = String(this.#level - BEHIND);
  }

  hide(): void {
    this.#sight = 'hidden';
    this.#updateSight();
  }

  dispose(): void {
    cancelAnimationFrame(this.#refresh);
    this.#grade.dispose();
    this.source.dispose?.();
    this.#root.remove();
  }

  #load(picture: PictureAt, display: Display, moment: PictureMoment): void {
    this.source.show(picture, display, moment);
    this.#grade.wear(picture, display);
  }

  #updateSight(): void {
    // What is in sight stays there while its player looks for another moment, or while its grade is worked out.
    if (this.#sight === 'waiting' && this.#canBeSeen) {
      // Not at once: `show` may still be running.
      if (this.#isHeldBack) queueMicrotask(() => this.#isHeldBack && this.#onSettled());
      else this.#appear();
    }
    if (!this.#isInSight) cancelAnimationFrame(this.#refresh);
    const { style } = this.#root;
    style.opacity = String(this.#isInSight ? Math.max(FAINT, this.#opacity) : FAINT);
    style.zIndex = String(this.#isInSight ? this.#level : ON_TOP);
  }

  /** The browser needs a refresh or two to bring up the picture of a video that was out of sight. */
  #appear(): void {
    this.#sight = 'appearing';
    this.#refresh = requestAnimationFrame(() => {
      this.#refresh = requestAnimationFrame(() => {
        this.#sight = 'seen';
        this.#noteSettled();
      });
    });
  }

  get #isInSight(): boolean {
    return this.#sight === 'appearing' || this.#sight === 'seen';
  }

  get #canBeSeen(): boolean {
    return this.#picture === 'there' && !this.source.isSeeking && this.#grade.isReady;
  }

  #noteSettled(): void {
    if (this.isSettled) this.#onSettled();
  }
}
