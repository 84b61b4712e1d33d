import { lutPixels } from '../grade/lutPixels';
import { KEY_LUT_SIZE } from './chromaKeyMath';
import { type KeyEdge, type RingOffset, ringOffsets, shiftsAlong } from './keyEdge';

/** Red, green, blue and alpha, a byte each. */
export interface Pixels {
  readonly data: Uint8ClampedArray<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

/** How much of each pixel stays: 255 for all. */
export type Matte = Uint8Array<ArrayBuffer>;

/** A picture as a key leaves it, by its baked table. The matte view shows what stays as white on black. */
export function keyPixels(
  table: Float32Array,
  edge: KeyEdge | null,
  shot: Pixels,
  showsMatte = false,
): Uint8ClampedArray<ArrayBuffer> {
  const { data } = shot;
  const keyed = new Uint8ClampedArray(data);
  lutPixels(table, KEY_LUT_SIZE, keyed, 4, !edge);
  if (edge) workEdge(keyed, edge, shot);
  for (let at = 0; at < data.length; at += 4) {
    const own = data[at + 3] as number;
    const kept = keyed[at + 3] as number;
    if (showsMatte) keyed.fill(kept, at, at + 3);
    if (showsMatte || own < 255) keyed[at + 3] = showsMatte ? own : (own * kept) / 255;
  }
  return keyed;
}

/** Sets how much of each pixel stays, and gives those deep inside their own colour back. */
function workEdge(keyed: Uint8ClampedArray, { choke, ring }: KeyEdge, { data, width, height }: Pixels): void {
  const matte = new Uint8Array(width * height);
  for (let pixel = 0; pixel < matte.length; pixel++) matte[pixel] = keyed[pixel * 4 + 3] as number;
  const choked = chokeMatte(matte, width, height, choke);
  const core = ring ? coreMatte(matte, width, height, ringOffsets(ring)) : null;
  for (let pixel = 0, at = 0; pixel < matte.length; pixel++, at += 4) {
    const inside = core ? (core[pixel] as number) : 0;
    keyed[at + 3] = Math.max(choked[pixel] as number, inside);
    for (let channel = at; inside > 0 && channel < at + 3; channel++) {
      const color = keyed[channel] as number;
      keyed[channel] = color + (((data[channel] as number) - color) * inside) / 255;
    }
  }
}

/** The least of the matte in a square around each pixel, as far as that lies in the picture. */
export function chokeMatte(matte: Matte, width: number, height: number, radius: number): Matte {
  if (radius <= 0) return matte;
  const border = Math.ceil(radius);
  const padded = withBorder(matte, width, height, border);
  const wide = width + 2 * border;
  takeLeastAround(padded, radius, 1);
  takeLeastAround(padded, radius, wide);
  const choked = new Uint8Array(width * height);
  // Each value is now that of the square to its right and below it.
  for (let row = 0; row < height; row++) {
    choked.set(padded.subarray(row * wide, row * wide + width), row * width);
  }
  return choked;
}

/** The least of the matte at all offsets from each pixel. */
export function coreMatte(
  matte: Matte,
  width: number,
  height: number,
  offsets: readonly RingOffset[],
): Matte {
  const core = new Uint8Array(width * height);
  if (offsets.length === 0) return core;
  const reach = Math.max(...offsets.flat());
  const padded = withBorder(matte, width, height, reach);
  const wide = width + 2 * reach;
  const steps = Int32Array.from(offsets, ([right, down]) => down * wide + right);
  for (let row = 0, at = 0; row < height; row++) {
    const start = (row + reach) * wide + reach;
    for (let place = start; place < start + width; place++, at++) {
      let least = 255;
      for (let step = 0; step < steps.length && least > 0; step++) {
        const value = padded[place + (steps[step] as number)] as number;
        if (value < least) least = value;
      }
      core[at] = least;
    }
  }
  return core;
}

/** Beyond its border the matte goes on as it ends. */
function withBorder(matte: Matte, width: number, height: number, border: number): Matte {
  const wide = width + 2 * border;
  const padded = new Uint8Array(wide * (height + 2 * border));
  for (let row = -border, at = 0; row < height + border; row++, at += wide) {
    const start = Math.min(height - 1, Math.max(0, row)) * width;
    const line = matte.subarray(start, start + width);
    padded.fill(line[0] as number, at, at + border);
    padded.set(line, at + border);
    padded.fill(line[width - 1] as number, at + border + width, at + wide);
  }
  return padded;
}

/**
 * Makes each value the least around the one that follows it at the whole radius, `step` apart. Of those that the radius
 * reaches only in part, as much counts.
 */
function takeLeastAround(values: Matte, radius: number, step: number): void {
  const whole = Math.floor(radius);
  const part = radius - whole;
  takeLeast(values, 2 * whole + 1, step);
  for (let at = 0, last = 2 * step; part > 0 && last < values.length; at++, last++) {
    const least = values[at + step] as number;
    const beyond = Math.min(least, values[at] as number, values[last] as number);
    values[at] = Math.round(least + (beyond - least) * part);
  }
}

/** Makes each value the least of `length` ones from it on, `step` apart. */
function takeLeast(values: Matte, length: number, step: number): void {
  for (const shift of shiftsAlong(length)) {
    for (let at = 0, other = shift * step; other < values.length; at++, other++) {
      if ((values[other] as number) < (values[at] as number)) values[at] = values[other] as number;
    }
  }
}
