import { newId } from '#shared/ids';
import type { StoryboardPicture } from '#shared/types/storyboard';
import { make } from '../../parts/make';
import { pictureUrl } from './pagePictures';

/** A picture takes this much of the page at most when it comes. */
const FIRST_SHARE = 0.6;
const MIN_FIRST_SIDE = 8;
const MIN_SIDE = 16;
/** Around the grip's middle, in screen pixels. */
const GRIP_PX = 12;

/** The pictures on the page, under everything else. */
export class PictureLayer {
  readonly el = make('div', 'page-pictures');
  pickedId: string | null = null;
  readonly #images = new Map<string, HTMLImageElement>();

  render(pictures: readonly StoryboardPicture[], scale: number): void {
    for (const [id, image] of this.#images) {
      if (pictures.some((picture) => picture.id === id)) continue;
      image.remove();
      this.#images.delete(id);
    }
    for (const { id, path, x, y, w, h } of pictures) {
      const image = this.#images.get(id) ?? make('img', 'page-picture');
      this.#images.set(id, image);
      const src = pictureUrl(path);
      if (image.getAttribute('src') !== src) image.src = src;
      image.draggable = false;
      const [left, top, width, height] = [x, y, w, h].map((length) => `${length * scale}px`);
      Object.assign(image.style, { left, top, width, height });
      if (!image.isConnected) this.el.append(image);
    }
    const picked = pictures.find(({ id }) => id === this.pickedId);
    this.el.querySelector('.page-picked')?.remove();
    if (!picked) return;
    const frame = make('div', 'page-picked');
    Object.assign(frame.style, {
      left: `${picked.x * scale}px`,
      top: `${picked.y * scale}px`,
      width: `${picked.w * scale}px`,
      height: `${picked.h * scale}px`,
    });
    this.el.append(frame);
  }
}

/** In its own size, unless that is too large for the page; never enlarged. */
export function placePicture(
  path: string,
  natural: { readonly width: number; readonly height: number },
  page: { readonly width: number; readonly height: number },
  centerX: number,
  centerY: number,
): StoryboardPicture {
  const scale = Math.min(
    1,
    (FIRST_SHARE * page.width) / Math.max(1, natural.width),
    (FIRST_SHARE * page.height) / Math.max(1, natural.height),
  );
  const w = Math.max(MIN_FIRST_SIDE, natural.width * scale);
  const h = Math.max(MIN_FIRST_SIDE, natural.height * scale);
  return { id: newId('pic'), path, x: centerX - w / 2, y: centerY - h / 2, w, h };
}

export function isOnGrip(
  { x, y, w, h }: StoryboardPicture,
  atX: number,
  atY: number,
  scale: number,
): boolean {
  return Math.max(Math.abs(atX - x - w), Math.abs(atY - y - h)) * scale <= GRIP_PX;
}

/** Its corner goes with the pointer, its proportions stay. */
export function sizedPicture(picture: StoryboardPicture, dx: number, dy: number): StoryboardPicture {
  const aspect = Math.max(1e-6, picture.h / picture.w);
  const w = Math.max(MIN_SIDE, picture.w + dx, (picture.h + dy) / aspect);
  return { ...picture, w, h: w * aspect };
}
