import { splitExt } from '../paths';
import type { ThumbnailAspect } from '../types/thumbnail';

const PICTURE = /\.(?:png|jpe?g|webp)$/i;

export function isPictureName(path: string): boolean {
  return PICTURE.test(path);
}

/** The ending by which other programs know a picture of this type. */
function extensionFor(mimeType: string): string {
  if (/jpe?g/i.test(mimeType)) return '.jpg';
  return /webp/i.test(mimeType) ? '.webp' : '.png';
}

export function withImageExtension(path: string, mimeType: string): string {
  return path.replace(PICTURE, '') + extensionFor(mimeType);
}

/** Where a video's own thumbnail goes. */
export function thumbnailPathFor(videoPath: string): string {
  return `${splitExt(videoPath).base}.thumbnail.png`;
}

/** The shape that is asked for; "match" and anything unknown follow the canvas, of which a square one is wide. */
export function resolveThumbnailAspect(
  choice: string,
  { width, height }: { readonly width: number; readonly height: number },
): ThumbnailAspect {
  if (choice === '16:9' || choice === '9:16') return choice;
  return height > width ? '9:16' : '16:9';
}
