import { filmPixels } from './filmPixels';
import type { Picture } from './grader';
import type { PicturePart } from './messages';

const surface = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });

/** The pixels of a picture as shot, or of a part of it, in this size. */
export async function shotPixels(
  picture: Picture,
  width: number,
  height: number,
  part: PicturePart | null = null,
): Promise<ImageData> {
  const film = picture instanceof VideoFrame && !part ? await filmPixels(picture, width, height) : null;
  if (film) return film;
  if (!surface) throw new Error('there is no drawing surface');
  // This clears it, too.
  Object.assign(surface.canvas, { width, height });
  if (part) surface.drawImage(picture, part.left, part.top, part.width, part.height, 0, 0, width, height);
  else surface.drawImage(picture, 0, 0, width, height);
  return surface.getImageData(0, 0, width, height);
}
