/*
 * Scales a picture to fit inside the canvas or to cover it, then shifts it from the canvas's
 * middle.
 */
import type { ClipTransform } from '../types/project';

/** Where a picture sits before its rotation, in canvas pixels. */
export interface PlacedRect {
  width: number;
  height: number;
  centerX: number;
  centerY: number;
}

export function placeSource(
  srcW: number,
  srcH: number,
  canvasW: number,
  canvasH: number,
  transform: Pick<ClipTransform, 'fitMode' | 'x' | 'y' | 'scale'>,
): PlacedRect {
  const cover = transform.fitMode === 'fill' ? Math.max : Math.min;
  // At scale 1, a 1920 by 1080 source on a 1080 by 1920 canvas gets 0.5625 fitted, about 1.78
  // filling.
  const factor = cover(canvasW / srcW, canvasH / srcH) * transform.scale;
  return {
    width: srcW * factor,
    height: srcH * factor,
    centerX: canvasW / 2 + transform.x,
    centerY: canvasH / 2 + transform.y,
  };
}
