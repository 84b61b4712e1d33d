// The one door to everything that the program draws itself, so that every view and the export show the same picture.

import type { PictureAt } from '#shared/compose/pictureLayers';
import type { PlacedRect } from '#shared/compose/placeSource';
import { type Box, grownBox, screenBox } from '#shared/compose/screenBox';
import { lightAt } from '#shared/highlight/highlightMotion';
import { motionBounds, motionPose } from '#shared/motion/motionPose';
import { clipDurationSec } from '#shared/speed/clipTime';
import type { HighlightDoc } from '#shared/types/highlight';
import type { MotionDoc } from '#shared/types/motion';
import type { ShapeDoc } from '#shared/types/shape';
import { drawHighlight, reachPx } from '../highlight/drawHighlight';
import { drawMotion } from '../motion/drawMotion';
import { drawShape, shapeReachPx } from '../shape/drawShape';
import type { Surface } from './surface';

/** A clip's picture at one moment, ready to be drawn. */
export interface Drawing {
  /**
   * All that it depends on but the clip's picture file: two drawings with the same look are the same picture, and
   * where only the middle of `rect` differs, the same one in another place.
   */
  readonly look: { readonly rect: PlacedRect };
  /** The part of the canvas that it can paint. */
  readonly bounds: Box;
  /**
   * On a surface laid out in canvas pixels; `pxScale` is device pixels for each. `image` is the clip's picture file,
   * which only moving stills need: without it they draw nothing.
   */
  draw(surface: Surface, pxScale: number, image: ImageBitmap | null): void;
}

/** The picture at a timeline time; null for one that is shown from its file. */
export function drawingOf(picture: PictureAt, sec: number): Drawing | null {
  const { highlight, shape, motion } = picture;
  if (highlight) return lightDrawing(picture, highlight, sec);
  if (shape) return shapeDrawing(picture, shape);
  return motion && motionDrawing(picture, motion, sec);
}

function lightDrawing({ clip, opacity, ...at }: PictureAt, doc: HighlightDoc, sec: number): Drawing {
  const rect = clip.events.length === 0 ? onWholePixels(at.rect) : at.rect;
  const light = lightAt(doc, sec - clip.timelineStartSec, clipDurationSec(clip));
  const look = { doc, rect, opacity, light };
  return {
    look,
    bounds: grownBox(screenBox(rect), reachPx(doc.thickness)),
    draw: (surface, pxScale) => drawHighlight(surface, look, pxScale),
  };
}

/** Hands put lights anywhere: on whole pixels equal ones look the same all over, and an export draws them once. */
function onWholePixels({ centerX, centerY, ...size }: PlacedRect): PlacedRect {
  return { centerX: Math.round(centerX), centerY: Math.round(centerY), ...size };
}

function shapeDrawing({ rect, opacity }: PictureAt, doc: ShapeDoc): Drawing {
  const scale = rect.width / Math.max(1e-6, doc.boxW);
  const look = { doc, rect, scale, opacity };
  return {
    look,
    bounds: grownBox(screenBox(rect), shapeReachPx(doc) * scale),
    draw: (surface, pxScale) => drawShape(surface, look, pxScale),
  };
}

function motionDrawing(picture: PictureAt, doc: MotionDoc, sec: number): Drawing {
  const { clip, rect, rotationDeg, opacity, black } = picture;
  const pose = motionPose(doc, sec - clip.timelineStartSec, Math.min(rect.width, rect.height));
  const look = { rect, rotationDeg, opacity, black, pose };
  return {
    look,
    bounds: motionBounds(rect, rotationDeg, pose),
    draw: (surface, pxScale, image) => image && drawMotion(surface, look, image, pxScale),
  };
}
