/** Red, green and blue, 0 to 1. */
export type Rgb = [number, number, number];

export type Matrix = readonly [Readonly<Rgb>, Readonly<Rgb>, Readonly<Rgb>];

export function times(matrix: Matrix, [red, green, blue]: Rgb): Rgb {
  return matrix.map((row) => row[0] * red + row[1] * green + row[2] * blue) as Rgb;
}

/** The value that makes an ordinary (sRGB) screen shine so bright. */
export function screenValue(light: number): number {
  const size = Math.abs(light);
  return Math.sign(light) * (size <= 0.0031308 ? 12.92 * size : 1.055 * size ** (1 / 2.4) - 0.055);
}
