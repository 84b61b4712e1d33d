// Finds the hard shapes of a picture: blurred a little against noise, its steps of light are thinned to lines, and
// lines stay that are long enough and strong enough somewhere.

import type { GhostMask } from '../state/view';

export interface EdgeOptions {
  /** How many levels of grey, of 255, the two sides of a hard edge lie apart. */
  readonly minContrast: number;
  /** Shorter outlines are left out, in pixels. */
  readonly minPieceSize: number;
}

export const DEFAULT_EDGE_OPTIONS: EdgeOptions = { minContrast: 35, minPieceSize: 30 };

/** The weak parts of an outline have at least this share of the strength that it needs somewhere. */
const LOW_SHARE = 0.4;
/** What a sharp step of one level of grey measures after the two blurs. */
const SOBEL_PER_LEVEL = 20 / 9;

const SLOPE_OF_22_DEG = Math.tan(Math.PI / 8);
const SLOPE_OF_67_DEG = Math.tan((3 * Math.PI) / 8);

/** Takes red, green, blue and alpha for each pixel. */
export function ghostEdgeMask(
  rgba: Uint8ClampedArray,
  width: number,
  height: number,
  { minContrast, minPieceSize } = DEFAULT_EDGE_OPTIONS,
): GhostMask {
  const light = blur3(blur3(luminance(rgba), width, height), width, height);
  const gradient = sobel(light, width, height);
  const high = minContrast * SOBEL_PER_LEVEL;
  const ridge = thin(gradient, width, height, high * LOW_SHARE);
  return { width, height, data: keepStrongPieces(ridge, gradient.strength, width, high, minPieceSize) };
}

function luminance(rgba: Uint8ClampedArray): Float32Array {
  const light = new Float32Array(rgba.length / 4);
  for (let pixel = 0, at = 0; pixel < light.length; pixel += 1, at += 4) {
    light[pixel] =
      0.299 * (rgba[at] as number) + 0.587 * (rgba[at + 1] as number) + 0.114 * (rgba[at + 2] as number);
  }
  return light;
}

/** The mean of each pixel and those around it. Beyond the picture its outermost pixels go on. */
function blur3(light: Float32Array, width: number, height: number): Float32Array {
  const rows = new Float32Array(light.length);
  for (let start = 0; start < light.length; start += width) {
    const last = start + width - 1;
    for (let at = start; at <= last; at += 1) {
      const left = light[at > start ? at - 1 : at] as number;
      const right = light[at < last ? at + 1 : at] as number;
      rows[at] = (left + (light[at] as number) + right) / 3;
    }
  }
  const blurred = new Float32Array(light.length);
  for (let y = 0; y < height; y += 1) {
    const up = y > 0 ? -width : 0;
    const down = y < height - 1 ? width : 0;
    for (let at = y * width, end = at + width; at < end; at += 1) {
      blurred[at] = ((rows[at + up] as number) + (rows[at] as number) + (rows[at + down] as number)) / 3;
    }
  }
  return blurred;
}

interface Gradient {
  readonly strength: Float32Array;
  /** Across the edge: 0 level, 1 falling to the right, 2 upright, 3 rising to the right. */
  readonly direction: Uint8Array;
}

/** How steeply the light changes at each pixel, and where to. The outermost pixels stay at 0. */
function sobel(light: Float32Array, width: number, height: number): Gradient {
  const strength = new Float32Array(light.length);
  const direction = new Uint8Array(light.length);
  for (let y = 1; y < height - 1; y += 1) {
    for (let at = y * width + 1, end = at + width - 2; at < end; at += 1) {
      const topLeft = light[at - width - 1] as number;
      const topRight = light[at - width + 1] as number;
      const bottomLeft = light[at + width - 1] as number;
      const bottomRight = light[at + width + 1] as number;
      const dx =
        topRight +
        2 * (light[at + 1] as number) +
        bottomRight -
        (topLeft + 2 * (light[at - 1] as number) + bottomLeft);
      const dy =
        bottomLeft +
        2 * (light[at + width] as number) +
        bottomRight -
        (topLeft + 2 * (light[at - width] as number) + topRight);
      strength[at] = Math.sqrt(dx * dx + dy * dy);
      const level = Math.abs(dx);
      const upright = Math.abs(dy);
      if (upright <= level * SLOPE_OF_22_DEG) direction[at] = 0;
      else if (upright >= level * SLOPE_OF_67_DEG) direction[at] = 2;
      else direction[at] = dx * dy > 0 ? 1 : 3;
    }
  }
  return { strength, direction };
}

/** Of each edge the line where it is steepest; of two equal neighbours one. */
function thin({ strength, direction }: Gradient, width: number, height: number, floor: number): Uint8Array {
  const ridge = new Uint8Array(strength.length);
  const acrossSteps = [1, width + 1, width, width - 1];
  for (let y = 1; y < height - 1; y += 1) {
    for (let at = y * width + 1, end = at + width - 2; at < end; at += 1) {
      const own = strength[at] as number;
      if (own < floor) continue;
      const step = acrossSteps[direction[at] as number] as number;
      if (own >= (strength[at - step] as number) && own > (strength[at + step] as number)) ridge[at] = 1;
    }
  }
  return ridge;
}

/** Takes the ridge apart into its connected pieces, and answers those that are long and somewhere strong enough. */
function keepStrongPieces(
  ridge: Uint8Array,
  strength: Float32Array,
  width: number,
  high: number,
  minSize: number,
): Uint8Array {
  const kept = new Uint8Array(ridge.length);
  const around = [1, width + 1, width, width - 1, -1, -width - 1, -width, 1 - width];
  for (let start = ridge.indexOf(1); start >= 0; start = ridge.indexOf(1, start + 1)) {
    const piece = [start];
    ridge[start] = 0;
    let isStrong = false;
    for (const pixel of piece) {
      isStrong ||= (strength[pixel] as number) >= high;
      // No ridge touches the picture's border, so every neighbour is in the picture.
      for (const step of around) {
        if (ridge[pixel + step] !== 1) continue;
        ridge[pixel + step] = 0;
        piece.push(pixel + step);
      }
    }
    if (isStrong && piece.length >= minSize) for (const pixel of piece) kept[pixel] = 1;
  }
  return kept;
}
