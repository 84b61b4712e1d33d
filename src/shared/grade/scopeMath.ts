// What scopes count in a picture: red, green, blue and alpha, a byte each. Transparent pixels are left out.

import { CB_SCALE, CR_SCALE, lumaOf, type Rgb } from './rgb';

/** How many pixels are how bright, from left to right: `levels` counts a column, the darkest first. */
export function waveform(
  pixels: Uint8ClampedArray,
  width: number,
  columns: number,
  levels = 128,
): Uint32Array {
  const counts = new Uint32Array(columns * levels);
  eachPixel(pixels, (color, at) => {
    const column = Math.floor(((at % width) * columns) / width);
    const level = Math.min(levels - 1, Math.round(lumaOf(color) * (levels - 1)));
    counts[column * levels + level] = (counts[column * levels + level] as number) + 1;
  });
  return counts;
}

/** How many pixels have which hue and strength, row by row of a square. */
export function vectorscope(pixels: Uint8ClampedArray, size: number): Uint32Array {
  const counts = new Uint32Array(size * size);
  eachPixel(pixels, (color) => {
    const { x, y } = vectorPoint(color);
    const at = Math.round(y * (size - 1)) * size + Math.round(x * (size - 1));
    counts[at] = (counts[at] as number) + 1;
  });
  return counts;
}

/** How many pixels have each value of red, green and blue. */
export function histogram(
  pixels: Uint8ClampedArray,
): [red: Uint32Array, green: Uint32Array, blue: Uint32Array] {
  const counts = [new Uint32Array(256), new Uint32Array(256), new Uint32Array(256)] as const;
  for (let at = 0; at < pixels.length; at += 4) {
    if (pixels[at + 3] === 0) continue;
    for (const [channel, values] of counts.entries()) {
      const value = pixels[at + channel] as number;
      values[value] = (values[value] as number) + 1;
    }
  }
  return [...counts];
}

/** Where a colour stands in a vectorscope whose sides are 1 long: greys in the middle, red up and to the left. */
export function vectorPoint(color: Readonly<Rgb>): { x: number; y: number } {
  const luma = lumaOf(color);
  return { x: (color[2] - luma) / CB_SCALE + 0.5, y: 0.5 - (color[0] - luma) / CR_SCALE };
}

function eachPixel(pixels: Uint8ClampedArray, count: (color: Readonly<Rgb>, at: number) => void): void {
  const color: Rgb = [0, 0, 0];
  for (let at = 0; at < pixels.length; at += 4) {
    if (pixels[at + 3] === 0) continue;
    for (const channel of [0, 1, 2] as const) color[channel] = (pixels[at + channel] as number) / 255;
    count(color, at / 4);
  }
}
