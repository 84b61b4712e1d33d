import type { PictureAt } from '#shared/compose/pictureLayers';
import { forgetSurface, onPicturesLost, paintGraded } from '../../../grade/gradePainter';
import { pictureOf, pictureSize } from '../../../grade/mediaPicture';
import type { PreviewMedia } from '../../../grade/previewMedia';
import type { KeyWish, PaintWish, TableWish } from '../../../grade/worker/messages';
import { isSeeking } from '../../../playback/mediaFollower';
import { gradedSize, type Size } from './gradedSize';
import type { Display } from './moment';
import { placeElement } from './placeElement';

interface Wanted {
  readonly picture: PictureAt;
  readonly table: TableWish;
  readonly showsMatte: boolean;
  readonly display: Display;
}

interface Painting extends Omit<PaintWish, 'picture'> {
  /** Names the picture as shot, in its size. */
  readonly shot: string;
  /** Names all that the canvas will show. */
  readonly name: string;
}

/** A key is worked out in more pixels than show, so that edges stay smooth. While a film moves that can be spared. */
const KEY_TIMES = 1.5;

let lastSurface = 0;

/**
 * A picture drawn through its key and its grade's table. It lies over the element that plays the picture, and follows
 * it as fast as the machine draws: pictures that come meanwhile are left out.
 */
export class GradedCanvas {
  readonly canvas = document.createElement('canvas');
  isFilled = false;
  /** What lies behind the picture on the canvas, graded like it. */
  backdrop: string | null = null;
  /** Whether the last picture could not be drawn. */
  hasFailed = false;
  readonly #media: PreviewMedia;
  readonly #onPainted: () => void;
  readonly #surface = ++lastSurface;
  readonly #stopListening: () => void;
  #wanted: Wanted | null = null;
  #isPainting = false;
  /** Counts the pictures that the element has presented. */
  #presented = 0;
  /** Whether the machine is too slow to key every picture in more pixels than show. */
  #leavesOut = false;
  #frameCallback = 0;
  #sentShot = '';
  #paintedName = '';

  constructor(media: PreviewMedia, onPainted: () => void) {
    this.#media = media;
    this.#onPainted = onPainted;
    this.canvas.className = 'preview-media';
    this.#stopListening = onPicturesLost(this.#notePicture);
    media.addEventListener('load', this.#notePicture);
    // A player tells of no picture that was there before the first `requestVideoFrameCallback`.
    for (const event of ['loadeddata', 'seeked']) media.addEventListener(event, () => void this.#paint());
  }

  /** Whether it shows what was asked for last. */
  get isSettled(): boolean {
    return !this.#isPainting && this.#next() === null;
  }

  show(picture: PictureAt, table: TableWish, showsMatte: boolean, display: Display): void {
    this.#wanted = { picture, table, showsMatte, display };
    placeElement(this.canvas, picture.rect, picture.rotationDeg, display.scale);
    this.#watch();
    void this.#paint();
  }

  hide(): void {
    if (!this.#wanted) return;
    this.#wanted = null;
    this.isFilled = false;
    this.hasFailed = false;
    // Nobody counts the pictures that the element presents from now on.
    this.#presented += 1;
    this.canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(null);
    if (this.#media instanceof HTMLVideoElement) this.#media.cancelVideoFrameCallback(this.#frameCallback);
    this.#frameCallback = 0;
  }

  dispose(): void {
    this.hide();
    this.#stopListening();
    forgetSurface(this.#surface);
  }

  #watch(): void {
    if (!(this.#media instanceof HTMLVideoElement)) return;
    this.#frameCallback ||= this.#media.requestVideoFrameCallback(() => {
      this.#frameCallback = 0;
      this.#notePicture();
      this.#watch();
    });
  }

  readonly #notePicture = (): void => {
    this.#presented += 1;
    void this.#paint();
  };

  async #paint(): Promise<void> {
    let next = this.#isPainting ? null : this.#next();
    while (next) {
      this.#isPainting = true;
      await this.#fill(next);
      next = this.#next();
      this.#isPainting = next !== null;
      this.#onPainted();
    }
  }

  /** Null while there is nothing new to paint. */
  #next(): Painting | null {
    const source = pictureSize(this.#media);
    // Nothing is shown of a file before the moment that was asked for.
    const isEarly = !this.isFilled && this.#media instanceof HTMLVideoElement && isSeeking(this.#media);
    if (!this.#wanted || !source || isEarly) return null;
    const { picture, table, display } = this.#wanted;
    const { backdrop } = picture;
    const { width, height } = gradedSize(picture.rect, display, source);
    const isHurried = this.#leavesOut && this.#media instanceof HTMLVideoElement && !this.#media.paused;
    const key = keyWish(this.#wanted, source, isHurried ? 1 : KEY_TIMES);
    const shot = `${this.#presented} ${width}x${height} ${key?.widthPx}`;
    const name = `${shot} ${backdrop} ${table.key} ${JSON.stringify(key)}`;
    if (name === this.#paintedName) return null;
    const size = { widthPx: width, heightPx: height };
    return { surface: this.#surface, ...size, key, table, backdrop, shot, name };
  }

  async #fill({ shot, name, ...wish }: Painting): Promise<void> {
    const isSent = shot === this.#sentShot;
    const presented = this.#presented;
    const picture = isSent ? null : await pictureOf(this.#media);
    const painted = isSent || picture ? await paintGraded({ ...wish, picture }) : null;
    if (!this.#wanted) {
      painted?.picture.close();
      return;
    }
    if (this.#presented > presented + 1) this.#leavesOut = true;
    this.#paintedName = name;
    this.#sentShot = painted ? shot : '';
    this.hasFailed = !painted;
    if (!painted) return;
    this.isFilled = true;
    this.backdrop = painted.backdrop;
    this.canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(painted.picture);
  }
}

function keyWish({ picture, showsMatte, display }: Wanted, source: Size, times: number): KeyWish | null {
  const { key, rect } = picture;
  if (!key) return null;
  const { width, height } = gradedSize(rect, display, source, times);
  return { key, showsMatte, widthPx: width, heightPx: height, scale: width / source.width };
}
