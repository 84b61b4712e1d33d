/*
 * Paints a still picture that moves, at one moment of its clip. The clip's time becomes a pose,
 * which settles the look and the bounds; painting waits until the image is handed in. It then has
 * two stages: light effects go onto an offscreen layer about as fine as the target surface, and
 * that layer is moved, turned and faded onto the surface. A glowing pose adds a bloom made from
 * the same layer.
 */
import { ownTimeOf } from '#shared/compose/ownTime';
import type { PictureAt } from '#shared/compose/pictureLayers';
import { clamp01 } from '#shared/easing';
import {
  glowBlurPx,
  type MotionPose,
  motionBounds,
  motionPose,
  SCANLINE_SPACING_PX,
} from '#shared/motion/motionPose';
import type { MotionDoc } from '#shared/types/motion';
import type { Drawing } from './drawing';
import {
  bloom,
  rgbSplit,
  scanLines,
  scratch,
  shineBand,
  sizedPicture,
  tearRows,
  wipeReveal,
} from './motionStages';
import type { Surface } from './surface';

/** The longest side of the layer on which a picture is lit. */
const MAX_LAYER_PX = 4096;

/** A moving still at one moment. */
interface MotionFrame extends Pick<PictureAt, 'rect' | 'rotationDeg' | 'opacity' | 'black'> {
  readonly pose: MotionPose;
}

export function motionDrawing(picture: PictureAt, doc: MotionDoc, sec: number): Drawing {
  const { clip, asset, rect, rotationDeg, opacity, black } = picture;
  const pose = motionPose(doc, sec - ownTimeOf(clip).startSec, Math.min(rect.width, rect.height));
  const look = { rect, rotationDeg, opacity, black, pose };
  return {
    look,
    bounds: motionBounds(rect, rotationDeg, pose),
    file: asset,
    draw: (surface, pxScale, image) => image && drawMotion(surface, look, image, pxScale),
  };
}

/** On a surface laid out in canvas pixels; `pxScale` is device pixels for each. */
function drawMotion(ctx: Surface, frame: MotionFrame, image: ImageBitmap, pxScale: number): void {
  const { rect, rotationDeg, black, pose } = frame;
  const alpha = clamp01(frame.opacity * pose.alpha);
  const width = rect.width * pose.scale;
  const height = rect.height * pose.scale;
  // Also keeps empty sizes from the divisions by width and height further down.
  if (alpha <= 0.001 || pose.reveal <= 0 || width <= 0 || height <= 0) return;
  const layer = litLayer(image, pose, width, height, pxScale);

  ctx.save();
  // The last transform acts on the picture first: it is squeezed along its own width, then turned,
  // then moved. That is why it is drawn around the origin.
  ctx.translate(rect.centerX + pose.dx, rect.centerY + pose.dy);
  ctx.rotate(((rotationDeg + pose.rotDeg) * Math.PI) / 180);
  ctx.scale(Math.max(0.0001, pose.scaleX), 1);
  ctx.globalAlpha = alpha;
  // A `black` of 0.25 leaves a brightness of 0.75. The filter stays set for the bloom too, which
  // darkens along with the picture.
  if (black > 0) ctx.filter = `brightness(${Math.max(0, 1 - black)})`;
  ctx.drawImage(layer.canvas, -width / 2, -height / 2, width, height);
  if (pose.glow > 0) {
    // Layer pixels for each canvas pixel. The blur is multiplied by it to suit the layer, and the
    // margin divided by it on the way back: at 2, a margin of 60 is 30 on the canvas.
    const fineness = layer.canvas.width / width;
    const { light, marginPx } = bloom(
      layer,
      pose.glow,
      glowBlurPx(rect.width, rect.height, pose.scale) * fineness,
    );
    const margin = marginPx / fineness;
    ctx.globalCompositeOperation = 'lighter';
    ctx.drawImage(
      light.canvas,
      -width / 2 - margin,
      -height / 2 - margin,
      width + 2 * margin,
      height + 2 * margin,
    );
  }
  ctx.restore();
}

/** The picture with its light effects, as fine as the surface it will be drawn on. */
function litLayer(
  image: ImageBitmap,
  pose: MotionPose,
  width: number,
  height: number,
  pxScale: number,
): OffscreenCanvasRenderingContext2D {
  // Follows the surface until the longest side would pass the limit: a width of 3000 at a
  // `pxScale` of 2 gets 1.365, a layer 4096 wide.
  const fineness = Math.min(Math.max(0.05, pxScale), MAX_LAYER_PX / Math.max(width, height));
  const layerW = Math.max(2, Math.round(width * fineness));
  const layerH = Math.max(2, Math.round(height * fineness));
  const plain = sizedPicture(image, layerW, layerH);
  const { glitch, shine, scanlines, reveal, revealEdge } = pose;
  if (!glitch && !shine && !scanlines && reveal === 1) return plain;
  // The effects work on a scratch layer that starts as a copy of the plain picture.
  const layer = scratch(0, layerW, layerH);
  layer.drawImage(plain.canvas, 0, 0);
  if (glitch) {
    rgbSplit(layer, glitch.split);
    tearRows(layer, glitch);
  }
  if (shine) shineBand(layer, shine.at, shine.strength);
  if (scanlines) {
    // Spacing and offset are in canvas pixels, so scaling them keeps the lines equally far apart
    // in the picture at whatever fineness.
    scanLines(layer, scanlines.strength, SCANLINE_SPACING_PX * fineness, scanlines.offsetPx * fineness);
  }
  // Comes last, to work on the finished layer with its shine and scan lines.
  if (reveal < 1) wipeReveal(layer, reveal, revealEdge);
  return layer;
}
