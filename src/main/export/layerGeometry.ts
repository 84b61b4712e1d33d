// Where a picture without events is laid on the canvas.

import { placeSource } from '#shared/compose/placeSource';
import type { ClipTransform } from '#shared/types/project';
import { even } from '../ffmpeg/ffmpegFormat';

/** In whole pixels. */
export interface PicturePart {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** A turn by so many degrees, in the middle of a box of this size. */
export interface Turn {
  readonly deg: number;
  readonly boxW: number;
  readonly boxH: number;
}

export interface LayerPlacement {
  /** The part of the source that shows; null for all of it. */
  crop: PicturePart | null;
  /** The size of that part on the canvas. */
  outW: number;
  outH: number;
  /**
   * Set where the edge of the canvas lies inside a large source pixel: the part is a little too wide and is
   * scaled to this size, from which outW by outH are cut at x and y.
   */
  cut: { scaledW: number; scaledH: number; x: number; y: number } | null;
  /** The top left corner on the canvas; of a turned picture, that of the box around it. */
  x: number;
  y: number;
  turn: Turn | null;
}

/** Null when nothing of the picture shows. */
export function placeLayer(
  srcW: number,
  srcH: number,
  canvasW: number,
  canvasH: number,
  transform: ClipTransform,
): LayerPlacement | null {
  const { width, height, centerX, centerY } = placeSource(srcW, srcH, canvasW, canvasH, transform);
  if (width < 1 || height < 1) return null;
  const { rotationDeg } = transform;
  if (Math.abs(rotationDeg % 360) > 1e-6) {
    const outW = even(width);
    const outH = even(height);
    const cos = Math.abs(Math.cos(radians(rotationDeg)));
    const sin = Math.abs(Math.sin(radians(rotationDeg)));
    const across = boxAround(centerX, outW * cos + outH * sin);
    const down = boxAround(centerY, outW * sin + outH * cos);
    const turn = { deg: rotationDeg, boxW: across.size, boxH: down.size };
    return { crop: null, outW, outH, cut: null, x: across.at, y: down.at, turn };
  }

  const scale = width / srcW;
  const across = visiblePart(centerX, width, canvasW, srcW, scale);
  const down = visiblePart(centerY, height, canvasH, srcH, scale);
  if (across.size < 1 || down.size < 1) return null;
  const isExact = across.misfitPx <= MAX_MISFIT_PX && down.misfitPx <= MAX_MISFIT_PX;
  const [cropX, cropY] = isExact ? [across.crop, down.crop] : [across.wideCrop, down.wideCrop];
  const isWhole = cropX.size === srcW && cropY.size === srcH;
  return {
    crop: isWhole ? null : { x: cropX.at, y: cropY.at, w: cropX.size, h: cropY.size },
    outW: even(across.size),
    outH: even(down.size),
    cut: isExact ? null : { scaledW: across.scaled, scaledH: down.scaled, x: across.cutAt, y: down.cutAt },
    x: Math.round(across.at),
    y: Math.round(down.at),
    turn: null,
  };
}

/** Along one axis: FFmpeg lays pictures on even pixels only, so the box begins on one and has the picture in its middle. */
function boxAround(center: number, length: number): { at: number; size: number } {
  const at = 2 * Math.floor((center - length / 2) / 2);
  return { at, size: Math.round(2 * (center - at)) };
}

/** The part with `px` pixels more on each side, as far as the source goes, from and to even pixels. */
export function aroundPart(
  { x, y, w, h }: PicturePart,
  { srcW, srcH }: { srcW: number; srcH: number },
  px: number,
): PicturePart {
  const [left, top] = [x, y].map((at) => Math.max(0, 2 * Math.floor((at - px) / 2))) as [number, number];
  const right = Math.min(even(srcW), 2 * Math.ceil((x + w + px) / 2));
  const bottom = Math.min(even(srcH), 2 * Math.ceil((y + h + px) / 2));
  return { x: left, y: top, w: right - left, h: bottom - top };
}

export function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

/** How far an edge may lie from its place, in canvas pixels. */
const MAX_MISFIT_PX = 0.5;

/** Along one axis: what lies on the canvas, and which pixels of the source fill it. */
function visiblePart(center: number, length: number, canvas: number, source: number, scale: number) {
  const start = center - length / 2;
  const at = Math.max(0, start);
  const end = Math.min(canvas, start + length);
  const size = end - at;

  const cropAt = Math.max(0, Math.floor((at - start) / scale));
  const cropEnd = Math.min(source, Math.ceil((end - start) / scale));
  // Movies share their colours between two pixels, so FFmpeg cuts them at even ones.
  const evenAt = cropAt - (cropAt % 2);
  const evenEnd = Math.min(source, cropEnd + (cropEnd % 2));
  const scaled = Math.max(even(size), Math.round((evenEnd - evenAt) * scale));
  const cutAt = Math.round(at - start - evenAt * scale);
  return {
    at,
    size,
    crop: { at: cropAt, size: Math.max(1, cropEnd - cropAt) },
    misfitPx: Math.max(at - start - evenAt * scale, cropEnd * scale - (end - start)),
    wideCrop: { at: evenAt, size: evenEnd - evenAt },
    scaled,
    cutAt: Math.min(cutAt, scaled - even(size)),
  };
}
