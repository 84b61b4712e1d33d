// Filters that know how a picture keeps its colours: a chain in which one gets colours that it can't work on does not
// compile.

import { EXACT_COLORS } from '../ffmpeg/exactColors';

/** How a picture keeps its colours: as its file does, as HD video does, or as red, green and blue. */
export type Colors = 'file' | 'video' | 'rgb';

/** Filters one after another, with the colours that they take and those that they leave. */
export class ColorSteps<Takes extends Colors, Leaves extends Colors = Takes> {
  declare readonly takes: Takes;
  declare readonly leaves: Leaves;
  readonly filters: readonly string[];

  constructor(...filters: readonly string[]) {
    this.filters = filters;
  }

  and<Next extends Colors>(next: ColorSteps<Leaves, Next>): ColorSteps<Takes, Next> {
    return new ColorSteps(...this.filters, ...next.filters);
  }
}

/** Pictures and plain colours come as RGB, the finished layer keeps them as HD video does. */
export const TO_HD_COLORS = 'scale=out_color_matrix=bt709';
export const TO_VIDEO = new ColorSteps<'rgb', 'video'>(TO_HD_COLORS, 'format=yuva420p');

/** Unless told, FFmpeg may go on in RGB here, and convert that to the colours of older video later. */
const AS_VIDEO = `format=${['420p', '444p', '444p16le'].flatMap((kind) => [`yuv${kind}`, `yuva${kind}`]).join('|')}`;

/** Filters for RGB amid those for HD video, whose colours FFmpeg takes for those of older video unless told. */
export function asRgb({ filters }: ColorSteps<'rgb'>): ColorSteps<'video'> {
  if (filters.length === 0) return new ColorSteps();
  return new ColorSteps(
    ...['setparams=colorspace=bt709', `scale=${EXACT_COLORS}`],
    ...filters,
    `scale=out_color_matrix=bt709:${EXACT_COLORS}`,
    AS_VIDEO,
  );
}
