import { writeCube } from '#shared/grade/cubeLut';

/** With 16 bits for each colour FFmpeg makes white a little darker than the most that these can hold. */
export const WHITE_16 = 255 * 256;
const WHITE = WHITE_16 / 65535;

/**
 * A table for pictures with 16 bits for each colour: the very same entries for the very same colours. What it makes of
 * them are colours again, unless told how 1 is to be written.
 */
export function tableText(table: Float32Array, size: number, title: string, most = WHITE): string {
  // White again, as FFmpeg's tables reach at least as far as the most.
  const steps = [...Array(size).keys(), size - 1];
  const entries = new Float64Array(steps.length ** 3 * 3);
  let at = 0;
  for (const blue of steps) {
    for (const green of steps) {
      for (const red of steps) {
        const from = ((blue * size + green) * size + red) * 3;
        for (let channel = from; channel < from + 3; channel++) {
          entries[at++] = (table[channel] as number) * most;
        }
      }
    }
  }
  return writeCube(entries, steps.length, title, (WHITE * size) / (size - 1));
}
