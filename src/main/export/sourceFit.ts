import { even } from './ffmpegFormat';

/**
 * A movie's frames at the size that players show: some are stored with stretched pixels, or change their size
 * on the way, and get see-through bars. Deep keeps 16 bits a channel.
 */
export function sourceFitFilters(srcW: number, srcH: number, deep = false): string[] {
  const w = even(srcW);
  const h = even(srcH);
  return [
    `scale=w='min(${w},${h}*iw*sar/ih)':h='min(${h},${w}*ih/(iw*sar))'`,
    'setsar=1',
    `format=${deep ? 'yuva444p16le' : 'yuva420p'}`,
    `pad=${w}:${h}:-1:-1:color=black@0`,
  ];
}
