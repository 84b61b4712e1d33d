import { writeCube } from '#shared/grade/cubeLut';
import { GRADE_LUT_SIZE } from '#shared/grade/gradeLut';

/** With 16 bits for each colour FFmpeg makes white a little darker than the most that these can hold. */
export const WHITE_16 = 255 * 256;
const WHITE = WHITE_16 / 65535;
/** White again, as FFmpeg's tables reach at least as far as the most. */
const STEPS = [...Array(GRADE_LUT_SIZE).keys(), GRADE_LUT_SIZE - 1];

/** A grade's table for pictures with 16 bits for each colour: the very same entries for the very same colours. */
export function tableText(table: Float32Array): string {
  const entries = STEPS.flatMap((blue) =>
    STEPS.flatMap((green) =>
      STEPS.flatMap((red) => {
        const at = ((blue * GRADE_LUT_SIZE + green) * GRADE_LUT_SIZE + red) * 3;
        return Array.from(table.subarray(at, at + 3), (value) => value * WHITE);
      }),
    ),
  );
  const max = (WHITE * (STEPS.length - 1)) / (GRADE_LUT_SIZE - 1);
  return writeCube(entries, STEPS.length, 'Sorvane grade', max);
}
