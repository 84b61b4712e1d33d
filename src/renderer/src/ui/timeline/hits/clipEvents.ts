import type { ClipEvent } from '#shared/types/project';
import type { Tile } from '../clipRows';
import { type TimelineViewport, timeToX } from '../layout';
import { type BandHit, bandAt, bandSpan } from './timedBands';

/** The top of a tile, with the clip's name, always takes the clip. */
export const EVENT_BAND_TOP = 20;
const MIN_BAND_HEIGHT = 4;

/** Whether the tile has room for the bands of its clip's events. */
export function showsEvents({ clip, height }: Tile): boolean {
  return clip.events.length > 0 && height > EVENT_BAND_TOP + MIN_BAND_HEIGHT;
}

export function eventHitAt(
  tile: Tile,
  vp: TimelineViewport,
  x: number,
  y: number,
): BandHit<ClipEvent> | null {
  const { clip, top, height } = tile;
  if (!showsEvents(tile) || y < top + EVENT_BAND_TOP || y > top + height) return null;
  const toX = (sec: number) => timeToX(clip.timelineStartSec + sec, vp);
  // Events in a part that was trimmed away are kept, but do not show.
  const shown = clip.events.filter((event) => {
    const { x0, x1 } = bandSpan(event, toX);
    return x1 > tile.x && x0 < tile.x + tile.width;
  });
  return bandAt(shown, x, toX);
}
