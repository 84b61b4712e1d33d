// A layer's grade as FFmpeg's filters.

import { type BasicAmounts, gradeStages } from '#shared/grade/gradeMath';
import type { PictureLayer } from '#shared/types/exportPlan';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import { num } from '../ffmpeg/ffmpegFormat';
import { WHITE_16 } from '../grade/tableText';

/** For pictures in RGB, which they stay. */
export function gradeFilters(
  { grade, gradeTable, isDeep = false }: PictureLayer,
  isSeeThrough: boolean,
): string[] {
  if (!grade) return [];
  const planes = `format=gbr${isSeeThrough ? 'a' : ''}p`;
  const own = isDeep ? `${planes}16le` : planes;
  if (!gradeTable) return [own, ...basicFilters(grade, isDeep ? WHITE_16 : 255)];
  // FFmpeg is quick with tables for 16 bits only. Pictures of 8 go there from the very colours that the preview grades.
  const deepened = isDeep ? [] : [`scale=${EXACT_COLORS}`, `${planes}16le`];
  return [own, ...deepened, `lut3d=file=${gradeTable}:interp=tetrahedral`];
}

/** For pictures that keep their colours as HD video does. */
export function gradeVideoFilters(layer: PictureLayer, isSeeThrough: boolean): string[] {
  return asRgb(gradeFilters(layer, isSeeThrough));
}

/** Filters for RGB amid those for HD video, whose colours FFmpeg takes for those of older video unless told. */
export function asRgb(filters: readonly string[]): string[] {
  if (filters.length === 0) return [];
  return [
    ...['setparams=colorspace=bt709', `scale=${EXACT_COLORS}`],
    ...filters,
    `scale=out_color_matrix=bt709:${EXACT_COLORS}`,
  ];
}

function basicFilters(grade: BasicAmounts, white: number): string[] {
  const { saturation, gain, offset, power } = gradeStages(grade);
  const channel = (factor: number) => {
    const added = num(white * offset);
    const lit = `clip(val*${num(factor)}${added.startsWith('-') ? '' : '+'}${added},0,${white})`;
    return Math.abs(power - 1) < 1e-9 ? lit : `${white}*pow(${lit}/${white},${num(power)})`;
  };
  const [red, green, blue] = gain.map(channel);
  const mixed = saturation?.flatMap((row, to) =>
    row.map((factor, from) => `${'rgb'[to]}${'rgb'[from]}=${num(factor)}`),
  );
  return [
    ...(mixed ? [`colorchannelmixer=${mixed.join(':')}`] : []),
    `lutrgb=r='${red}':g='${green}':b='${blue}'`,
  ];
}
