import { rgbOf } from '#shared/colors';
import type { PictureAt } from '#shared/compose/pictureLayers';
import type { PlacedRect } from '#shared/compose/placeSource';
import { grownBox, screenBox } from '#shared/compose/screenBox';
import { clamp01 } from '#shared/easing';
import { defaultShape, type ShapeDoc } from '#shared/types/shape';
import type { Drawing, KindDrawing } from './drawing';
import type { Surface } from './surface';

/** A shape at one moment. */
interface ShapeFrame {
  readonly doc: ShapeDoc;
  /** The box in canvas pixels. */
  readonly rect: PlacedRect;
  /** How much larger the box is than the document's: all lengths of the document grow with it. */
  readonly scale: number;
  readonly opacity: number;
}

/** The box as it is drawn, in canvas pixels. */
interface Geometry {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly corner: number;
  readonly stroke: number;
}

/** The form that casts the shadow is drawn this far to the left, off the surface: only its shadow lands there. */
const FAR = 100_000;

export const SHAPE_DRAWING: KindDrawing<ShapeDoc> = {
  drawingOf: shapeDrawing,
  drawEntry(surface) {
    const doc = {
      ...defaultShape(),
      boxW: 176,
      boxH: 112,
      corner: 6,
      fillColor: '#d9dce2',
      shadowOpacity: 70,
      shadowBlur: 14,
      shadowDistance: 8,
    };
    const rect = { width: 176, height: 112, centerX: 124, centerY: 124 };
    drawShape(surface, { doc, rect, scale: 1, opacity: 1 }, 1);
  },
};

function shapeDrawing({ rect, opacity }: PictureAt, doc: ShapeDoc): Drawing {
  const scale = rect.width / Math.max(1e-6, doc.boxW);
  const look = { doc, rect, scale, opacity };
  return {
    look,
    bounds: grownBox(screenBox(rect), shapeReachPx(doc) * scale),
    file: null,
    draw: (surface, pxScale) => drawShape(surface, look, pxScale),
  };
}

/** How far past its box a shape can paint, in the box's own pixels. */
function shapeReachPx({ shadowOpacity, shadowDistance, shadowBlur }: ShapeDoc): number {
  return shadowOpacity <= 0 ? 2 : shadowDistance + 1.5 * shadowBlur + 4;
}

/** On a surface laid out in canvas pixels; `pxScale` is device pixels for each, in which shadows are measured. */
function drawShape(ctx: Surface, frame: ShapeFrame, pxScale: number): void {
  const { doc, rect } = frame;
  const alpha = clamp01(frame.opacity);
  if (alpha === 0 || rect.width < 0.5 || rect.height < 0.5) return;
  const scale = Math.max(1e-6, frame.scale);
  const box = geometry(doc, rect, scale);
  const fillAlpha = (doc.fillOpacity / 100) * alpha;
  const strokeAlpha = box.stroke > 0 ? (doc.strokeOpacity / 100) * alpha : 0;
  const shadowAlpha = (doc.shadowOpacity / 100) * alpha;

  if (shadowAlpha > 0 && (fillAlpha > 0 || strokeAlpha > 0)) {
    const angle = (doc.shadowAngle * Math.PI) / 180;
    const distance = doc.shadowDistance * scale;
    ctx.save();
    ctx.shadowColor = rgba(doc.shadowColor, shadowAlpha);
    ctx.shadowBlur = doc.shadowBlur * scale * pxScale;
    ctx.shadowOffsetX = (FAR + Math.cos(angle) * distance) * pxScale;
    ctx.shadowOffsetY = Math.sin(angle) * distance * pxScale;
    ctx.beginPath();
    addOuter(ctx, box, -FAR);
    // Without a fill the stroke alone casts it.
    if (fillAlpha === 0) addInner(ctx, box, -FAR);
    ctx.fillStyle = '#000';
    ctx.fill('evenodd');
    ctx.restore();
  }
  // Fill and stroke never overlap: where both are half clear, their seam does not show.
  if (fillAlpha > 0) {
    ctx.beginPath();
    addInner(ctx, box);
    ctx.fillStyle = rgba(doc.fillColor, fillAlpha);
    ctx.fill();
  }
  if (strokeAlpha > 0) {
    ctx.beginPath();
    addOuter(ctx, box);
    addInner(ctx, box);
    ctx.fillStyle = rgba(doc.strokeColor, strokeAlpha);
    ctx.fill('evenodd');
  }
}

function geometry(doc: ShapeDoc, { width, height, centerX, centerY }: PlacedRect, scale: number): Geometry {
  return {
    x: centerX - width / 2,
    y: centerY - height / 2,
    width,
    height,
    corner: doc.corner * scale,
    stroke: Math.min(doc.strokeWidth * scale, width / 2, height / 2),
  };
}

function addOuter(ctx: Surface, box: Geometry, shiftX = 0): void {
  ctx.roundRect(box.x + shiftX, box.y, box.width, box.height, radius(box.corner, box.width, box.height));
}

/** What the stroke leaves free, if anything. */
function addInner(ctx: Surface, box: Geometry, shiftX = 0): void {
  const { stroke } = box;
  const width = box.width - 2 * stroke;
  const height = box.height - 2 * stroke;
  if (width <= 0 || height <= 0) return;
  const corner = radius(box.corner - stroke, width, height);
  ctx.roundRect(box.x + stroke + shiftX, box.y + stroke, width, height, corner);
}

function radius(wanted: number, width: number, height: number): number {
  return Math.min(Math.max(0, wanted), width / 2, height / 2);
}

function rgba(color: string, alpha: number): string {
  return `rgba(${rgbOf(color).join()},${clamp01(alpha)})`;
}
