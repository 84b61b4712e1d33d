import type { PreviewMedia } from './previewMedia';

/** Display refreshes. */
const MAX_TRIES = 60;

/** The picture in an element whose player can't read its film. */
function pictureInPlaceOf(film: HTMLVideoElement): HTMLImageElement | null {
  return film.querySelector('img');
}

/** A picture's own size; null while there is none. */
export function pictureSize(media: PreviewMedia): { width: number; height: number } | null {
  if (media instanceof HTMLImageElement) {
    const { complete, naturalWidth, naturalHeight } = media;
    return complete && naturalWidth > 0 ? { width: naturalWidth, height: naturalHeight } : null;
  }
  if (media instanceof HTMLCanvasElement) {
    const { width, height } = media;
    return width > 0 ? { width, height } : null;
  }
  const inPlace = pictureInPlaceOf(media);
  if (inPlace) return pictureSize(inPlace);
  const { readyState, videoWidth, videoHeight } = media;
  const isThere = readyState >= media.HAVE_CURRENT_DATA && videoWidth > 0;
  return isThere ? { width: videoWidth, height: videoHeight } : null;
}

/** The picture as shot; of a photo the address, since decoding it here would halt the window. Null without a picture. */
export async function pictureOf(media: PreviewMedia): Promise<VideoFrame | string | null> {
  if (media instanceof HTMLImageElement) return media.src;
  if (media instanceof HTMLCanvasElement) return new VideoFrame(media, { timestamp: 0 });
  const inPlace = pictureInPlaceOf(media);
  if (inPlace) return new VideoFrame(inPlace, { timestamp: 0 });
  for (let tries = 0; tries < MAX_TRIES; tries++) {
    try {
      return new VideoFrame(media);
    } catch {
      // A player may say that it is ready a little before it has its picture.
      await new Promise(requestAnimationFrame);
    }
  }
  return null;
}
