import type { PictureLayer } from '#shared/types/exportPlan';
import { even } from '../ffmpeg/ffmpegFormat';

/**
 * A movie's frames at the size that players show: some are stored with stretched pixels, or change their size
 * on the way, and get bars, which others show through if they may. Deep keeps 16 bits a channel.
 */
export function sourceFitFilters({ srcW, srcH, isDeep }: PictureLayer, showsOthers: boolean): string[] {
  const w = even(srcW);
  const h = even(srcH);
  const planes = showsOthers ? 'yuva' : 'yuv';
  return [
    `scale=w='min(${w},${h}*iw*sar/ih)':h='min(${h},${w}*ih/(iw*sar))'`,
    'setsar=1',
    `format=${planes}${isDeep ? '444p16le' : '420p'}`,
    `pad=${w}:${h}:-1:-1:color=black@0`,
  ];
}
