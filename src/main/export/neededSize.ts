import { placeSource } from '#shared/compose/placeSource';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import { even } from '../ffmpeg/ffmpegFormat';
import { isAnimated } from './animatedLayer';

/** Pictures that events move look sharper when they have pixels to spare. */
const ANIMATED_SCALE = 2;

/** As wide as the canvas needs the whole picture at most. */
export function shownWidth(layer: PictureLayer, { width, height }: ExportPlan): number {
  const { srcW, srcH, transform, events, motion } = layer;
  if (motion) return motion.w;
  const scale = Math.max(transform.scale, ...events.map((event) => event.scale ?? 0));
  const placed = placeSource(srcW, srcH, width, height, { ...transform, scale });
  return placed.width * (isAnimated(layer) ? ANIMATED_SCALE : 1);
}

/** The size at which a picture loses nothing that would be seen; never enlarged. */
export function neededSize(layer: PictureLayer, plan: ExportPlan): { srcW: number; srcH: number } {
  const { srcW, srcH } = layer;
  const scale = Math.min(1, shownWidth(layer, plan) / srcW);
  return { srcW: even(srcW * scale), srcH: even(srcH * scale) };
}
