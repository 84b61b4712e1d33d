// Enlarged and soft pictures have no hard edge at full size. They are looked at on a smaller scale, and the outline
// found there is drawn large again.

import type { GhostMask } from '../state/view';
import { DEFAULT_EDGE_OPTIONS, type EdgeOptions, ghostEdgeMask } from './edgeMask';

const MAX_SHRINK = 32;
/** A shrunken picture keeps at least this many pixels on its shorter side. */
const MIN_SIDE = 48;
/** An outline of this many pixels is good enough. */
const ENOUGH_PIXELS = 60;
const MIN_PIECE_SIZE = 4;

/** Looks on the scale of the picture's source first, then ever coarser until there is an outline. */
export function ghostEdgeMaskZoomed(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  zoom: number,
  options = DEFAULT_EDGE_OPTIONS,
): GhostMask {
  let best: GhostMask | null = null;
  let bestCount = 0;
  for (let shrink = shrinkForZoom(zoom); ; shrink *= 2) {
    const mask = maskAtScale(rgba, width, height, shrink, options);
    const found = count(mask.data);
    if (!best || found > bestCount) {
      best = mask;
      bestCount = found;
    }
    const next = 2 * shrink;
    const isCoarsest = next > MAX_SHRINK || Math.min(width, height) / next < MIN_SIDE;
    if (found >= ENOUGH_PIXELS || isCoarsest) return best;
  }
}

export function shrinkForZoom(zoom: number): number {
  return Number.isFinite(zoom) && zoom >= 1.5 ? Math.min(MAX_SHRINK, Math.floor(zoom)) : 1;
}

function maskAtScale(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  shrink: number,
  options: EdgeOptions,
): GhostMask {
  if (shrink === 1) return ghostEdgeMask(rgba, width, height, options);
  const small = shrinkPicture(rgba, width, height, shrink);
  const minPieceSize = Math.max(MIN_PIECE_SIZE, Math.round(options.minPieceSize / shrink));
  const mask = ghostEdgeMask(small.data, small.width, small.height, { ...options, minPieceSize });
  return growMask(mask, shrink, width, height);
}

/** Each pixel is the mean of a square of `shrink` pixels a side, as far as that lies in the picture. */
export function shrinkPicture(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  shrink: number,
): { readonly width: number; readonly height: number; readonly data: Uint8ClampedArray } {
  const smallWidth = Math.ceil(width / shrink);
  const smallHeight = Math.ceil(height / shrink);
  const data = new Uint8ClampedArray(4 * smallWidth * smallHeight).fill(255);
  for (let y = 0, to = 0; y < smallHeight; y += 1) {
    const bottom = Math.min(height, (y + 1) * shrink);
    for (let x = 0; x < smallWidth; x += 1, to += 4) {
      const right = Math.min(width, (x + 1) * shrink);
      let [red, green, blue] = [0, 0, 0];
      for (let row = y * shrink; row < bottom; row += 1) {
        for (let at = 4 * (row * width + x * shrink), end = 4 * (row * width + right); at < end; at += 4) {
          red += rgba[at] as number;
          green += rgba[at + 1] as number;
          blue += rgba[at + 2] as number;
        }
      }
      const pixels = (right - x * shrink) * (bottom - y * shrink);
      data[to] = red / pixels;
      data[to + 1] = green / pixels;
      data[to + 2] = blue / pixels;
    }
  }
  return { width: smallWidth, height: smallHeight, data };
}

/** Joins the centres of neighbouring pixels by lines of one pixel's width. */
export function growMask(small: GhostMask, scale: number, width: number, height: number): GhostMask {
  const data = new Uint8Array(width * height);
  const centre = (at: number, length: number) => Math.min(length - 1, at * scale + Math.floor(scale / 2));
  const isOn = (x: number, y: number) =>
    x >= 0 && x < small.width && y < small.height && small.data[y * small.width + x] === 1;
  for (let pixel = small.data.indexOf(1); pixel >= 0; pixel = small.data.indexOf(1, pixel + 1)) {
    const x = pixel % small.width;
    const y = Math.floor(pixel / small.width);
    for (const [dx, dy] of HALF_AROUND) {
      if (!isOn(x + dx, y + dy)) continue;
      const [fromX, fromY] = [centre(x, width), centre(y, height)];
      line(data, width, fromX, fromY, centre(x + dx, width), centre(y + dy, height));
    }
  }
  return { width, height, data };
}

/** The pixel itself, and those of its neighbours that have not looked at it. */
const HALF_AROUND = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
  [-1, 1],
] as const;

/** Draws a line with both its ends, which have to lie in the mask. */
function line(data: Uint8Array, width: number, fromX: number, fromY: number, toX: number, toY: number): void {
  const [dx, dy] = [Math.abs(toX - fromX), -Math.abs(toY - fromY)];
  const [stepX, stepY] = [Math.sign(toX - fromX), Math.sign(toY - fromY)];
  let [x, y, error] = [fromX, fromY, dx + dy];
  for (;;) {
    data[y * width + x] = 1;
    if (x === toX && y === toY) return;
    const doubled = 2 * error;
    if (doubled >= dy) {
      error += dy;
      x += stepX;
    }
    if (doubled <= dx) {
      error += dx;
      y += stepY;
    }
  }
}

function count(mask: Uint8Array): number {
  let pixels = 0;
  for (const value of mask) pixels += value;
  return pixels;
}
