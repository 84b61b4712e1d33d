/** The value that makes an ordinary (sRGB) screen shine so bright. */
export function screenValue(light: number): number {
  const size = Math.abs(light);
  return Math.sign(light) * (size <= 0.0031308 ? 12.92 * size : 1.055 * size ** (1 / 2.4) - 0.055);
}
