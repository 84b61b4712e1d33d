// The picture of an export: the layers one after another over the canvas's colour.

import { frameFrom, frameSpan } from '#shared/project/frameSpan';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import { ffColor, num } from '../ffmpeg/ffmpegFormat';
import { asRgb } from './gradeFilters';
import { enableFor } from './layerTiming';
import { colorSource, type LaidPicture, layerPictures } from './pictureLayer';
import { tintFilters } from './tintFilters';

/**
 * The graph's lines; the last one ends in [vout]. `inputIndex` gives the input number of a layer in the plan,
 * `captionsInput` that of the captions to burn in. With alpha the canvas is see-through.
 */
export function buildVideoGraph(
  plan: ExportPlan,
  inputIndex: (layer: number) => number,
  captionsInput?: number | null,
  withAlpha = false,
): string[] {
  const pictures = plan.pictures.flatMap((layer, index) =>
    layerPictures(layer, index, inputIndex(index), plan, withAlpha).map((picture) => ({ ...picture, layer })),
  );
  const lines = pictures.flatMap((picture) => picture.lines);
  let steps = 0;
  const overlay = (label: string, at: string, window = '') => {
    const format = withAlpha ? ':format=yuv444' : '';
    lines.push(`[base${steps}]${label}overlay=${at}:eof_action=pass${format}${window}[base${steps + 1}]`);
    steps += 1;
  };

  if (!withAlpha && isRow(pictures, plan)) {
    const labels = pictures.map(({ label }) => label).join('');
    // Unlike "concat" it needs no film a second time when another one changes its size.
    const onFrames = `settb=1/${num(plan.fps)},setpts=round(PTS)`;
    lines.push(`${labels}interleave=${pictures.length},${onFrames}[base0]`);
  } else {
    const canvas = withAlpha
      ? colorSource(plan, 'black@0.0', plan.durationSec, 'yuva444p')
      : colorSource(plan, ffColor(plan.backgroundColor), plan.durationSec, 'yuv420p');
    lines.push(`${canvas}[base0]`);
    for (const { label, at, layer } of pictures) overlay(label, at, `:${enableFor(layer, plan.fps)}`);
  }
  const tint = asRgb(tintFilters(plan));
  if (tint.length > 0) {
    // A canvas that is see-through keeps what shows through.
    const filters = withAlpha
      ? ['format=yuva444p', 'premultiply=inplace=1', ...tint, 'format=yuva444p', 'unpremultiply=inplace=1']
      : [...tint, 'format=yuv420p'];
    lines.push(`[base${steps}]${filters.join(',')}[base${steps + 1}]`);
    steps += 1;
  }
  if (typeof captionsInput === 'number') {
    lines.push(`[${captionsInput}:v:0]fps=${num(plan.fps)},format=yuva420p[caps]`);
    overlay('[caps]', '0:0');
  }
  lines.push(`[base${steps}]${withAlpha ? STRAIGHT_RGBA : 'format=yuv420p'}[vout]`);
  return lines;
}

/** Whether they follow each other and nothing else is ever seen. Laying them on would take longer than reading them. */
function isRow(pictures: readonly (LaidPicture & { layer: PictureLayer })[], plan: ExportPlan): boolean {
  let endFrame = 0;
  for (const { fillsCanvas, layer } of pictures) {
    const { first, end } = frameSpan(layer, plan.fps);
    if (!fillsCanvas || Math.max(0, first) !== endFrame) return false;
    endFrame = end;
  }
  return endFrame >= frameFrom(plan.durationSec, plan.fps);
}

/** The overlays leave straight colours, which the last step takes for premultiplied ones. */
const STRAIGHT_RGBA =
  'format=yuva444p,setparams=colorspace=bt709,premultiply=inplace=1,unpremultiply=inplace=1,format=rgba';
