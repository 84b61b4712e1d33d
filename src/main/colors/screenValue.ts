/** The value that makes an ordinary (sRGB) screen shine so bright. */
export function screenValue(light: number): number {
  const size = Math.abs(light);
  return Math.sign(light) * (size <= 0.0031308 ? 12.92 * size : 1.055 * size ** (1 / 2.4) - 0.055);
}

/** How bright such a screen shines with a value. */
export function screenLight(value: number): number {
  return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
}

/** FFmpeg's filter that turns light, in 16 bits for each colour, into such values. */
export function screenFilter(light = 'val/65535'): string {
  const value = `'65535*if(lte(${light},0.0031308),12.92*${light},1.055*pow(${light},1/2.4)-0.055)'`;
  return `lutrgb=r=${value}:g=${value}:b=${value}`;
}
