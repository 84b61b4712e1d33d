import { placeSource } from '#shared/compose/placeSource';
import type { Film, MovingTitle, Still } from '#shared/types/exportLayer';
import { even } from '../ffmpeg/ffmpegFormat';
import { isMovedByEvents } from './movedPlace';

/** Pictures that events move look sharper when they have pixels to spare. */
const MOVED_SCALE = 2;

interface CanvasSize {
  readonly width: number;
  readonly height: number;
}

/** As wide as the canvas needs the whole picture at most. */
export function shownWidth(layer: Film | Still | MovingTitle, { width, height }: CanvasSize): number {
  if (layer.kind === 'movingTitle') return layer.motion.w;
  const { srcW, srcH, transform, events } = layer;
  const scale = Math.max(transform.scale, ...events.map((event) => event.scale ?? 0));
  const placed = placeSource(srcW, srcH, width, height, { ...transform, scale });
  return placed.width * (isMovedByEvents(layer) ? MOVED_SCALE : 1);
}

/** The size at which a picture loses nothing that would be seen; never enlarged. */
export function neededSize(
  layer: Film | Still | MovingTitle,
  canvas: CanvasSize,
): { srcW: number; srcH: number } {
  const { srcW, srcH } = layer;
  const scale = Math.min(1, shownWidth(layer, canvas) / srcW);
  return { srcW: even(srcW * scale), srcH: even(srcH * scale) };
}
