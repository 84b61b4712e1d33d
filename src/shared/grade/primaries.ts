// What the pure red, green and blue of a picture look like, and how colours made of them become those of ordinary video.

import { type Matrix, type Rgb, times } from './rgb';

type Chromaticity = readonly [x: number, y: number];
export type Primaries = readonly [red: Chromaticity, green: Chromaticity, blue: Chromaticity];

const D65: Chromaticity = [0.3127, 0.329];
export const REC709: Primaries = [
  [0.64, 0.33],
  [0.3, 0.6],
  [0.15, 0.06],
];
/** Older television, in America and in Europe. */
export const SMPTE_C: Primaries = [
  [0.63, 0.34],
  [0.31, 0.595],
  [0.155, 0.07],
];
export const PAL: Primaries = [
  [0.64, 0.33],
  [0.29, 0.6],
  [0.15, 0.06],
];
export const REC2020: Primaries = [
  [0.708, 0.292],
  [0.17, 0.797],
  [0.131, 0.046],
];
export const P3: Primaries = [
  [0.68, 0.32],
  [0.265, 0.69],
  [0.15, 0.06],
];

const FROM_709 = inv(toXyz(REC709, D65));

/** For light, as are the primaries. White stays white. */
export function primariesTo709(primaries: Primaries): Matrix {
  return mul(FROM_709, toXyz(primaries, D65));
}

export function primariesFrom709(primaries: Primaries): Matrix {
  return inv(primariesTo709(primaries));
}

/** The matrix that takes light of these colours to CIE XYZ, equal parts of all three to the white. */
function toXyz(primaries: Primaries, white: Chromaticity): Matrix {
  const [red, green, blue] = primaries.map(xyzOf) as [Rgb, Rgb, Rgb];
  const columns: Matrix = [
    [red[0], green[0], blue[0]],
    [red[1], green[1], blue[1]],
    [red[2], green[2], blue[2]],
  ];
  const share = times(inv(columns), xyzOf(white));
  return columns.map((row) =>
    row.map((value, column) => value * (share[column] as number)),
  ) as unknown as Matrix;
}

function xyzOf([x, y]: Chromaticity): Rgb {
  return [x / y, 1, (1 - x - y) / y];
}

function inv([[a, b, c], [d, e, f], [g, h, i]]: Matrix): Matrix {
  const size = a * (e * i - f * h) - b * (d * i - f * g) + c * (d * h - e * g);
  return [
    [(e * i - f * h) / size, (c * h - b * i) / size, (b * f - c * e) / size],
    [(f * g - d * i) / size, (a * i - c * g) / size, (c * d - a * f) / size],
    [(d * h - e * g) / size, (b * g - a * h) / size, (a * e - b * d) / size],
  ];
}

function mul(a: Matrix, b: Matrix): Matrix {
  const column = (at: 0 | 1 | 2): Rgb => times(a, [b[0][at], b[1][at], b[2][at]]);
  const [first, second, third] = [column(0), column(1), column(2)];
  return [
    [first[0], second[0], third[0]],
    [first[1], second[1], third[1]],
    [first[2], second[2], third[2]],
  ];
}
