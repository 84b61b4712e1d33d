import type { PictureAt } from '#shared/compose/pictureLayers';
import type { DrawnFrame } from '#shared/types/exportJob';
import type { Canvas, MediaAsset } from '#shared/types/project';
import { drawDrawnPicture, isDrawnPicture } from '../drawn/drawnClip';
import { motionImage } from '../motion/motionImages';
import { ports } from '../state/ports';

const LOAD_TIMEOUT_MS = 10_000;

/** Those of the pictures that the program draws itself, each on a canvas of its own. */
export function drawnFrames(
  pictures: readonly PictureAt[],
  sec: number,
  { width, height }: Canvas,
): Promise<DrawnFrame[]> {
  const drawn = pictures.filter(isDrawnPicture).map(async (picture) => {
    if (picture.motion) await loaded(picture.asset);
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width, height });
    const ctx = canvas.getContext('2d');
    if (!ctx) throw new Error('no drawing surface.');
    drawDrawnPicture(ctx, picture, sec, 1);
    const png = await new Promise<Blob | null>((take) => canvas.toBlob(take, 'image/png'));
    if (!png) throw new Error('a drawn picture could not be made.');
    return { clipId: picture.clip.id, png: new Uint8Array(await png.arrayBuffer()) };
  });
  return Promise.all(drawn);
}

async function loaded(asset: MediaAsset): Promise<void> {
  const untilMs = performance.now() + LOAD_TIMEOUT_MS;
  while (!motionImage(asset)) {
    if (performance.now() > untilMs) throw new Error('Loading the picture took too long.');
    await ports.wait(20);
  }
}
