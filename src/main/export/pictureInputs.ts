// How FFmpeg is told to open pictures. In a picture's name FFmpeg takes "%" for the place of a number.

import { join } from 'node:path';
import type { Animation, Film, ReadyLayer } from '#shared/types/exportLayer';
import { num } from '../ffmpeg/ffmpegFormat';
import { mediaInput } from '../ffmpeg/mediaInput';
import { alphaDecoder } from '../media/alpha';
import { movieInput, readableSec } from '../media/movieInput';
import { type LayerTime, layerTime, stretchFrom } from './layerTime';
import type { PictureSlice } from './pictureSlice';

/** The arguments that open a layer as one input. */
export function layerInput(layer: ReadyLayer, slice: PictureSlice): string[] {
  const time = layerTime(layer, slice);
  const rate = ['-framerate', num(slice.fps)];
  switch (layer.kind) {
    case 'strip':
      return [...rate, '-start_number', `${time.skipped}`, '-i', layer.frames.pattern];
    case 'film':
      return [...alphaDecoder(layer.alphaCodec ?? undefined), ...playedInput(layer, time)];
    case 'animation':
      return playedInput(layer, time);
    case 'still':
    case 'movingTitle':
      return [...rate, ...mediaInput(layer.path)];
  }
}

function playedInput({ path, stretch, clock }: Film | Animation, time: LayerTime): string[] {
  const fromSec = readableSec(stretchFrom(stretch, time).sourceInSec, clock);
  // What shows at the start began before it: in a screen recording, where only changes make frames, often long before.
  return ['-noaccurate_seek', ...movieInput(path, fromSec, clock)];
}

/** The pattern for numbered files in a folder, whatever the folder is called. */
export function numberedFiles(folder: string, name: string): string {
  return join(folder.replaceAll('%', '%%'), name);
}
