// A layer's grade as FFmpeg's filters.

import { type BasicAmounts, gradeStages } from '#shared/grade/gradeMath';
import type { ReadyGrade } from '#shared/types/exportLayer';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { num } from '../ffmpeg/ffmpegFormat';
import { WHITE_16 } from '../grade/tableText';
import { ColorSteps } from './colorSteps';

interface GradedPicture {
  readonly isSeeThrough: boolean;
  /** With 16 bits for each colour. */
  readonly isDeep?: boolean;
}

/**
 * Without a grade there are no steps at all, not even a change of format. Where a table is set,
 * the amounts go unused.
 */
export function gradeSteps(
  grade: ReadyGrade | null,
  { isSeeThrough, isDeep = false }: GradedPicture,
): ColorSteps<'rgb'> {
  if (!grade) return new ColorSteps();
  // A deep picture that others show through gets gbrap16le, an opaque one of 8 bits gbrp.
  const planes = `format=gbr${isSeeThrough ? 'a' : ''}p`;
  const own = isDeep ? `${planes}16le` : planes;
  const { amounts, table } = grade;
  if (!table) return new ColorSteps(own, ...basicFilters(amounts, isDeep ? WHITE_16 : 255));
  // FFmpeg is quick with tables for 16 bits only. Pictures of 8 go there from the very colours that the preview grades.
  const deepened = isDeep ? [] : [`scale=${EXACT_COLORS}`, `${planes}16le`];
  return new ColorSteps(own, ...deepened, `lut3d=file=${table}:interp=tetrahedral`);
}

function basicFilters(grade: BasicAmounts, white: number): string[] {
  const { saturation, gain, offset, power } = gradeStages(grade);
  const channel = (factor: number) => {
    // A negative offset brings its own sign: white 255 and offset -0.1 end in val*factor-25.5.
    const added = num(white * offset);
    const lit = `clip(val*${num(factor)}${added.startsWith('-') ? '' : '+'}${added},0,${white})`;
    // The clip comes first, so pow gets a base from 0 to 1, never a negative one.
    return Math.abs(power - 1) < 1e-9 ? lit : `${white}*pow(${lit}/${white},${num(power)})`;
  };
  const [red, green, blue] = gain.map(channel);
  // Rows are outputs and columns inputs: row 0, column 1 becomes rg, the green that goes into red.
  const mixed = saturation?.flatMap((row, to) =>
    row.map((factor, from) => `${'rgb'[to]}${'rgb'[from]}=${num(factor)}`),
  );
  // Mixing needs all three channels and comes before the clipping curves, which treat each channel
  // alone.
  return [
    ...(mixed ? [`colorchannelmixer=${mixed.join(':')}`] : []),
    `lutrgb=r='${red}':g='${green}':b='${blue}'`,
  ];
}
