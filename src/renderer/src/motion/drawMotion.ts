/*
 * Draws one frame of a moving still in two stages. First the image and its light effects are
 * painted on a scratch layer, then that layer is placed on the target with the pose's shift, turn
 * and stretch, and drawn again, blurred, for a glow. Nothing is kept here between frames: the pose
 * follows from the time.
 */
import type { PictureAt } from '#shared/compose/pictureLayers';
import { clamp01 } from '#shared/easing';
import { type MotionPose, motionPose, SCANLINE_SPACING_PX } from '#shared/motion/motionPose';
import { rgbSplit, scanLines, scratch, shineBand, tearRows, wipeReveal } from './motionStages';

/** The longest side of the layer on which a picture is lit. */
const MAX_LAYER_PX = 4096;

/**
 * Draws a moving still as it is at a timeline time, on a surface laid out in canvas pixels; `pxScale` is device
 * pixels for each.
 */
export function drawMotionPicture(
  ctx: CanvasRenderingContext2D,
  picture: PictureAt,
  image: HTMLImageElement,
  sec: number,
  pxScale: number,
): void {
  const { clip, rect, motion, rotationDeg, black } = picture;
  // The pose runs on time since the clip's start: at 10.5 s, a clip starting at 10 s is 0.5 s in.
  const pose = motionPose(motion, sec - clip.timelineStartSec, Math.min(rect.width, rect.height));
  const alpha = clamp01(picture.opacity * pose.alpha);
  const width = rect.width * pose.scale;
  const height = rect.height * pose.scale;
  if (alpha <= 0.001 || pose.reveal <= 0 || width <= 0 || height <= 0) return;
  const layer = litLayer(image, pose, width, height, pxScale).canvas;

  // A black of 0.3 gives brightness(0.7); past 1 it stays at 0.
  const dimming = black > 0 ? `brightness(${Math.max(0, 1 - black)})` : '';
  const place = (layerAlpha: number, filter: string) => {
    ctx.globalAlpha = layerAlpha;
    ctx.filter = `${filter} ${dimming}`.trim() || 'none';
    ctx.drawImage(layer, -width / 2, -height / 2, width, height);
  };
  ctx.save();
  // The origin moves to the picture's centre first, so that it turns and narrows about its middle.
  ctx.translate(rect.centerX + pose.dx, rect.centerY + pose.dy);
  ctx.rotate(((rotationDeg + pose.rotDeg) * Math.PI) / 180);
  // Kept above 0 so that the transform can still be inverted.
  ctx.scale(Math.max(0.0001, pose.scaleX), 1);
  place(alpha, '');
  if (pose.glow > 0) {
    // Canvas filters ignore the transform, hence the factor pxScale: a 1000 x 500 picture at scale
    // 1 and pxScale 2 is blurred by 50 px.
    const blurPx = Math.max(2, 0.05 * Math.min(rect.width, rect.height) * pose.scale) * pxScale;
    ctx.globalCompositeOperation = 'lighter';
    place(alpha * 0.8 * Math.min(1, pose.glow), `blur(${blurPx.toFixed(2)}px) brightness(1.15)`);
    // A glow of 0.8 adds one pass at 0.64 of alpha and this wider one at 0.24.
    if (pose.glow > 0.5) place(alpha * 0.8 * (pose.glow - 0.5), `blur(${(2.2 * blurPx).toFixed(2)}px)`);
  }
  ctx.restore();
}

/** The picture with its light effects, as fine as the surface it will be drawn on. */
function litLayer(
  image: HTMLImageElement,
  pose: MotionPose,
  width: number,
  height: number,
  pxScale: number,
): CanvasRenderingContext2D {
  // The size limit wins over fineness: 3000 wide at pxScale 2 gets 4096 / 3000, about 1.37.
  const fineness = Math.min(Math.max(0.05, pxScale), MAX_LAYER_PX / Math.max(width, height));
  const layerW = Math.max(2, Math.round(width * fineness));
  const layerH = Math.max(2, Math.round(height * fineness));
  const layer = scratch(0, layerW, layerH);
  layer.imageSmoothingQuality = 'high';
  layer.drawImage(image, 0, 0, layerW, layerH);
  const { glitch, shine, scanlines, reveal, revealEdge } = pose;
  if (glitch) {
    rgbSplit(layer, glitch.split);
    tearRows(layer, glitch);
  }
  if (shine) shineBand(layer, shine.at, shine.strength);
  if (scanlines) {
    scanLines(layer, scanlines.strength, SCANLINE_SPACING_PX * fineness, scanlines.offsetPx * fineness);
  }
  // Last, so that it works on the picture with all its effects.
  if (reveal < 1) wipeReveal(layer, reveal, revealEdge);
  return layer;
}
