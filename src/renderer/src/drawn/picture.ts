import type { DrawnPicture } from '../state/ports';
import { encodeAside } from './encodeAside';
import { base64Of } from './png';

/** What is on a surface, as the picture of a title or a page. */
export async function pictureOn(surface: OffscreenCanvas): Promise<DrawnPicture> {
  const { width, height } = surface;
  return { pngBase64: await base64Of(await encodeAside(surface)), width, height };
}
