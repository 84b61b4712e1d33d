// Colours as the maths of grades takes them: three numbers, from 0 to 1 on an ordinary screen.

import { clamp01 } from '../easing';

export type Rgb = [red: number, green: number, blue: number];

/** Row by row: each makes one colour of the result. */
export type Matrix = readonly [Readonly<Rgb>, Readonly<Rgb>, Readonly<Rgb>];

/** Changes a colour in place: a table is worked out from tens of thousands, and a new list for each would be slow. */
export type ColorChange = (color: Rgb) => void;

/** How bright each colour looks (Rec. 709). */
export const LUMA: Readonly<Rgb> = [0.2126, 0.7152, 0.0722];

/** How far blue and red lie from the brightness, at most 0.5 either way. */
export const CB_SCALE = 2 * (1 - LUMA[2]);
export const CR_SCALE = 2 * (1 - LUMA[0]);

export function lumaOf(color: Readonly<Rgb>): number {
  return LUMA[0] * color[0] + LUMA[1] * color[1] + LUMA[2] * color[2];
}

export function applyMatrix(matrix: Matrix, color: Rgb): void {
  const red = color[0];
  const green = color[1];
  const blue = color[2];
  color[0] = matrix[0][0] * red + matrix[0][1] * green + matrix[0][2] * blue;
  color[1] = matrix[1][0] * red + matrix[1][1] * green + matrix[1][2] * blue;
  color[2] = matrix[2][0] * red + matrix[2][1] * green + matrix[2][2] * blue;
}

export function times(matrix: Matrix, color: Readonly<Rgb>): Rgb {
  const product: Rgb = [...color];
  applyMatrix(matrix, product);
  return product;
}

export function clampColor(color: Rgb): void {
  color[0] = clamp01(color[0]);
  color[1] = clamp01(color[1]);
  color[2] = clamp01(color[2]);
}

/** Moves each colour toward another one by a share. */
export function blendColor(color: Rgb, other: Readonly<Rgb>, share: number): void {
  color[0] += (other[0] - color[0]) * share;
  color[1] += (other[1] - color[1]) * share;
  color[2] += (other[2] - color[2]) * share;
}

/** "#" and six digits. */
export function rgbToHex(color: Readonly<Rgb>): string {
  return `#${color
    .map((value) =>
      Math.round(clamp01(value) * 255)
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`;
}

/** Reads six digits with or without "#"; black for text that begins with none. */
export function hexToRgb01(hex: string): Rgb {
  const value = Number.parseInt(hex.replace('#', ''), 16) || 0;
  return [((value >> 16) & 255) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}
