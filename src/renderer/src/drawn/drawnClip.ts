// The one door to everything that the program draws itself, so that every view shows the same picture.

import type { PictureAt } from '#shared/compose/pictureLayers';
import { clipDurationSec } from '#shared/speed/clipTime';
import { drawHighlight } from '../highlight/drawHighlight';
import { drawMotionPicture } from '../motion/drawMotion';
import { motionImage } from '../motion/motionImages';
import { drawShape } from '../shape/drawShape';

export function isDrawnPicture({ highlight, shape, motion }: PictureAt): boolean {
  return Boolean(highlight || shape || motion);
}

/**
 * Draws the clip as it is at a timeline time, on a surface laid out in canvas pixels; `pxScale` is device pixels for
 * each. A moving still is drawn once its picture has loaded.
 */
export function drawDrawnPicture(
  ctx: CanvasRenderingContext2D,
  picture: PictureAt,
  sec: number,
  pxScale: number,
): void {
  const { clip, asset, rect, opacity, highlight, shape, motion } = picture;
  if (highlight) {
    const tSec = sec - clip.timelineStartSec;
    drawHighlight(ctx, { doc: highlight, rect, opacity, tSec, durSec: clipDurationSec(clip) }, pxScale);
  } else if (shape) {
    const scale = rect.width / Math.max(1e-6, shape.boxW);
    drawShape(ctx, { doc: shape, rect, scale, opacity }, pxScale);
  } else if (motion) {
    const image = motionImage(asset);
    if (image) drawMotionPicture(ctx, picture, image, sec, pxScale);
  }
}
