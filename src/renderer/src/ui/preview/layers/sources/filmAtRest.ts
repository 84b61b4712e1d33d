import type { PictureAt } from '#shared/compose/pictureLayers';
import { renderFilm } from '../../../../frames/frameSnapshot';
import { gradedSize, type Size } from '../gradedSize';
import type { Display } from '../moment';

interface Wanted extends Size {
  readonly film: PictureAt['asset'];
  readonly sourceSec: number;
}

/** One picture is drawn at a time; what the playhead has left meanwhile never is. */
let lastDrawn = Promise.resolve();

/**
 * Where the playhead rests, a film on which its player has failed shows a picture all the same: as the background of
 * the player's element, and inside it for whoever reads pictures from there. The element tells of it as images do. It
 * stays until the next rest, also while the edit plays.
 */
export class FilmAtRest {
  readonly #video: HTMLVideoElement;
  #hasFailed = false;
  #wanted: Wanted | null = null;
  #address = '';

  constructor(video: HTMLVideoElement) {
    this.#video = video;
  }

  noteFailure(): void {
    this.#hasFailed = true;
    this.#drawWanted();
  }

  show({ asset: film, sourceSec, rect }: PictureAt, display: Display): void {
    const { width, height } = gradedSize(rect, display, {
      width: film.width ?? rect.width,
      height: film.height ?? rect.height,
    });
    const before = this.#wanted;
    if (before?.sourceSec === sourceSec && before.width === width && before.height === height) return;
    this.#wanted = { film, sourceSec, width, height };
    this.#drawWanted();
  }

  dispose(): void {
    this.#wanted = null;
    URL.revokeObjectURL(this.#address);
  }

  #drawWanted(): void {
    const wanted = this.#wanted;
    if (!this.#hasFailed || !wanted) return;
    // Without a picture the film stays as it is.
    lastDrawn = lastDrawn.then(() => this.#draw(wanted)).catch(() => {});
  }

  async #draw(wanted: Wanted): Promise<void> {
    if (wanted !== this.#wanted) return;
    const { film, sourceSec, width, height } = wanted;
    const address = URL.createObjectURL(await renderFilm(film, sourceSec, { width, height }));
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    if (wanted !== this.#wanted) {
      URL.revokeObjectURL(address);
      return;
    }
    URL.revokeObjectURL(this.#address);
    this.#address = address;
    this.#video.style.background = `url(${address}) 0 0 / 100% 100%`;
    // What the player had shown before it failed would lie over it: out of the element, however wide that is.
    this.#video.style.objectPosition = '-1000000px';
    this.#video.replaceChildren(picture);
    this.#video.dispatchEvent(new Event('load'));
  }
}
