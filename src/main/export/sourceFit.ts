import type { Film } from '#shared/types/exportLayer';
import { even } from '../ffmpeg/ffmpegFormat';
import { ColorSteps } from './colorSteps';

/**
 * A film's frames at the size that players show: some are stored with stretched pixels, or change their size
 * on the way, and get bars, which others show through if they may. Deep films keep 16 bits a channel.
 */
export function sourceFit({ srcW, srcH, colors }: Film, showsOthers: boolean): ColorSteps<'video'> {
  const w = even(srcW);
  const h = even(srcH);
  const planes = showsOthers ? 'yuva' : 'yuv';
  return new ColorSteps(
    `scale=w='min(${w},${h}*iw*sar/ih)':h='min(${h},${w}*ih/(iw*sar))'`,
    'setsar=1',
    `format=${planes}${colors.isDeep ? '444p16le' : '420p'}`,
    `pad=${w}:${h}:-1:-1:color=black@0`,
  );
}
