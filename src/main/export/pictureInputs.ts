// How FFmpeg is told to open pictures. In the name of a picture it takes "%" for the place of a number.

import { join } from 'node:path';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import { num } from '../ffmpeg/ffmpegFormat';
import { mediaInput } from '../ffmpeg/mediaInput';
import { alphaDecoder } from '../media/alpha';
import { movieInput, readableSec } from '../media/movieInput';

/** For pictures that the window drew: without it, they become video of the older kind. */
export const DRAWN_COLORS = ['-colorspace', 'bt709'];

/** Appends one input for each layer, numbered from `next`. Answers their numbers, and the next free one. */
export function pushPictureInputs(
  plan: ExportPlan,
  args: string[],
  next: number,
): { inputs: number[]; next: number } {
  const inputs = plan.pictures.map((layer, index) => {
    args.push(...layerInput(layer, plan.fps));
    return next + index;
  });
  return { inputs, next: next + inputs.length };
}

function layerInput(layer: PictureLayer, fps: number): string[] {
  const { path, frames, isImage, isMoving } = layer;
  if (frames) {
    const numbered = ['-start_number', `${frames.first ?? 0}`, '-i', frames.pattern];
    return [...DRAWN_COLORS, '-framerate', num(fps), ...numbered];
  }
  if (!isImage || isMoving) return movieLayerInput(layer);
  return ['-framerate', num(fps), ...mediaInput(path)];
}

function movieLayerInput(layer: PictureLayer): string[] {
  const { path, sourceInSec, clock, alphaCodec } = layer;
  const fromSec = readableSec(sourceInSec, clock);
  return [
    ...alphaDecoder(alphaCodec),
    // What shows at the start began before it: in a screen recording, where only changes make frames, often long before.
    '-noaccurate_seek',
    ...movieInput(path, fromSec, clock),
  ];
}

/** The pattern for numbered files in a folder, whatever the folder is called. */
export function numberedFiles(folder: string, name: string): string {
  return join(folder.replaceAll('%', '%%'), name);
}
