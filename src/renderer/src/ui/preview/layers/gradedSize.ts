import type { PlacedRect } from '#shared/compose/placeSource';
import type { Display } from './moment';

const MAX_SIDE_PX = 4096;

export interface Size {
  readonly width: number;
  readonly height: number;
}

/**
 * The size in which a graded picture is drawn: that on screen, in device pixels, but never finer than the source. A
 * picture may be worked on at some times that size first.
 */
export function gradedSize(rect: PlacedRect, { scale, pixelRatio }: Display, source: Size, times = 1): Size {
  const width = rect.width * scale * pixelRatio * times;
  const height = rect.height * scale * pixelRatio * times;
  const fit = Math.min(width / source.width, height / source.height);
  const share = Math.min(1, MAX_SIDE_PX / width, MAX_SIDE_PX / height, 1 / fit);
  const whole = (length: number) => Math.max(1, Math.round(length * share));
  return { width: whole(width), height: whole(height) };
}
