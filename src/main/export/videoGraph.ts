// The picture of an export: the layers one after another over the canvas's colour.

import { ffColor, num } from '../ffmpeg/ffmpegFormat';
import { asRgb, TO_HD_COLORS } from './colorSteps';
import { enableFor, type LayerTime, layerTime } from './layerTime';
import { colorSource, type LaidPicture, layerPictures } from './pictureLayer';
import { type PictureSlice, sliceSec } from './pictureSlice';
import { tintFilters } from './tintFilters';

interface GraphOptions {
  /** The number of the input with the captions to burn in. */
  readonly captionsInput?: number | null;
  /** Makes the canvas see-through. */
  readonly withAlpha?: boolean;
}

/** The graph's lines; the last one ends in [vout]. The layers are its first inputs, in their order. */
export function buildVideoGraph(
  slice: PictureSlice,
  { captionsInput = null, withAlpha = false }: GraphOptions = {},
): string[] {
  const pictures = slice.pictures.flatMap((layer, id) => {
    const time = layerTime(layer, slice);
    return layerPictures(layer, id, slice, withAlpha).map((picture) => ({ ...picture, time }));
  });
  const lines = pictures.map(({ line }) => line);
  let steps = 0;
  const overlay = (label: string, at: string, window = '') => {
    const format = withAlpha ? ':format=yuv444' : '';
    lines.push(`[base${steps}]${label}overlay=${at}:eof_action=pass${format}${window}[base${steps + 1}]`);
    steps += 1;
  };

  if (!withAlpha && isRow(pictures, slice)) {
    const labels = pictures.map(({ label }) => label).join('');
    // Unlike "concat", this filter reads no film a second time when another film changes its size.
    const onFrames = `settb=1/${num(slice.fps)},setpts=round(PTS)`;
    lines.push(`${labels}interleave=${pictures.length},${onFrames}[base0]`);
  } else {
    const canvas = withAlpha
      ? colorSource(slice, 'black@0.0', sliceSec(slice), 'yuva444p')
      : colorSource(slice, ffColor(slice.backgroundColor), sliceSec(slice), 'yuv420p');
    lines.push(`${canvas}[base0]`);
    for (const { label, at, time } of pictures) overlay(label, at, `:${enableFor(time)}`);
  }
  const tint = asRgb(tintFilters(slice)).filters;
  if (tint.length > 0) {
    // A canvas that is see-through keeps what shows through.
    const filters = withAlpha
      ? ['format=yuva444p', 'premultiply=inplace=1', ...tint, 'format=yuva444p', 'unpremultiply=inplace=1']
      : [...tint, 'format=yuv420p'];
    lines.push(`[base${steps}]${filters.join(',')}[base${steps + 1}]`);
    steps += 1;
  }
  if (captionsInput !== null) {
    lines.push(`[${captionsInput}:v:0]fps=${num(slice.fps)},${TO_HD_COLORS},format=yuva420p[caps]`);
    overlay('[caps]', '0:0');
  }
  lines.push(`[base${steps}]${withAlpha ? STRAIGHT_RGBA : 'format=yuv420p'}[vout]`);
  return lines;
}

/** Whether the pictures fill the canvas one after another. Then laying them on a canvas would only take time. */
function isRow(pictures: readonly (LaidPicture & { time: LayerTime })[], slice: PictureSlice): boolean {
  let endFrame = slice.first;
  for (const { fillsCanvas, time } of pictures) {
    if (!fillsCanvas || time.shownFirst !== endFrame) return false;
    endFrame = time.end;
  }
  return endFrame >= slice.end;
}

/** The overlays leave straight colours, which the last step takes for premultiplied ones. */
const STRAIGHT_RGBA =
  'format=yuva444p,setparams=colorspace=bt709,premultiply=inplace=1,unpremultiply=inplace=1,format=rgba';
