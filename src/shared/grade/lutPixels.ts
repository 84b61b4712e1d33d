/**
 * Grades pixels (red, green, blue and alpha, a byte each) by a baked table. Between the entries it blends the four
 * corners of the tetrahedron around a colour, as FFmpeg does. Entries of four values set the alpha, too. Colours that
 * can't be seen then may be left as they are, which is quicker.
 */
export function lutPixels(
  table: Float32Array,
  size: number,
  pixels: Uint8ClampedArray,
  entryLength: 3 | 4 = 3,
  leavesUnseen = false,
): void {
  const cells = new Uint32Array(256);
  const fractions = new Float64Array(256);
  for (let value = 0; value < 256; value++) {
    const place = (value / 255) * (size - 1);
    cells[value] = Math.min(size - 2, Math.floor(place));
    fractions[value] = place - (cells[value] as number);
  }
  const [redStep, greenStep, blueStep] = [entryLength, entryLength * size, entryLength * size * size];
  const oppositeCorner = redStep + greenStep + blueStep;

  for (let at = 0; at < pixels.length; at += 4) {
    const red = pixels[at] as number;
    const green = pixels[at + 1] as number;
    const blue = pixels[at + 2] as number;
    const r = fractions[red] as number;
    const g = fractions[green] as number;
    const b = fractions[blue] as number;
    const most = Math.max(r, g, b);
    const least = Math.min(r, g, b);
    const middle = r + g + b - most - least;
    // From the nearest corner to the opposite one, a step along each colour: the longest first, the shortest last.
    const start =
      (cells[red] as number) * redStep +
      (cells[green] as number) * greenStep +
      (cells[blue] as number) * blueStep;
    const end = start + oppositeCorner;
    const second = start + (most === r ? redStep : most === g ? greenStep : blueStep);
    const third = end - (least === b ? blueStep : least === g ? greenStep : redStep);
    for (let channel = entryLength - 1; channel >= 0; channel--) {
      pixels[at + channel] =
        255 *
        ((1 - most) * (table[start + channel] as number) +
          (most - middle) * (table[second + channel] as number) +
          (middle - least) * (table[third + channel] as number) +
          least * (table[end + channel] as number));
      if (leavesUnseen && channel === 3 && pixels[at + 3] === 0) break;
    }
  }
}
