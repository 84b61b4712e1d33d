/*
 * Turns a surface point into a hit on the tint strip: the strip's own rectangle is checked first,
 * then `bandAt` picks the event and the part of it.
 */
import type { TintEvent, TintTrack } from '#shared/types/tint';
import { TimelineLayout, type TimelineViewport, timeToX, tintRowTop } from '../layout';
import { type BandHit, bandAt } from './timedBands';

/** A place on the tint strip; no band where no event is. */
export interface TintHit {
  readonly zone: 'tintStrip';
  readonly band: BandHit<TintEvent> | null;
}

export function tintHitAt(
  track: TintTrack | null | undefined,
  vp: TimelineViewport,
  x: number,
  y: number,
): TintHit | null {
  const top = tintRowTop(vp);
  // Without a `tintRow` the strip has no height, so no `y` passes.
  const isOnStrip = x >= TimelineLayout.headerWidth && y >= top && y < top + (vp.tintRow ?? 0);
  if (!track || !isOnStrip) return null;
  return { zone: 'tintStrip', band: bandAt(track.events, x, (sec) => timeToX(sec, vp)) };
}
