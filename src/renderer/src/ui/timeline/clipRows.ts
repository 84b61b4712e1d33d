/*
 * Turns tracks and clips into rectangles in surface pixels, for drawing and for whatever else
 * needs to know where a tile stands. A row gives the vertical place, and a clip's times then give
 * the horizontal one within it.
 */
import type { Clip, Track } from '#shared/types/project';
import { lanesTop, TimelineLayout, type TimelineViewport, timeToX, trackHeightOf, trackTop } from './layout';

// Finding what is on screen without looking at the rest.

/** Where a track's tiles stand. */
export interface TileRow {
  readonly track: Track;
  readonly top: number;
  readonly height: number;
}

export interface Tile {
  readonly clip: Clip;
  readonly x: number;
  readonly width: number;
  readonly top: number;
  readonly height: number;
}

export function tileRow(tracks: readonly Track[], at: number, vp: TimelineViewport): TileRow | null {
  const track = tracks[at];
  if (!track) return null;
  const { tileInset } = TimelineLayout;
  // The inset comes off at both ends: a track 60 high with an inset of 3 gives a row 54 high,
  // starting 3 below the track's top.
  return {
    track,
    top: trackTop(tracks, at, vp) + tileInset,
    height: trackHeightOf(track.id, vp) - 2 * tileInset,
  };
}

/** The rows that show between the lanes' top and the surface's bottom. */
export function visibleRows(
  tracks: readonly Track[],
  vp: TimelineViewport,
  surfaceHeight: number,
): TileRow[] {
  return tracks.flatMap((_track, at) => {
    const row = tileRow(tracks, at, vp);
    // Both comparisons are strict, so a row that merely touches an edge is left out.
    return row && row.top + row.height > lanesTop(vp) && row.top < surfaceHeight ? [row] : [];
  });
}

/**
 * Adds no rounding, gap or least width: a clip that ends where it starts gets width 0.
 */
export function tileOf(
  clip: Clip,
  row: Pick<TileRow, 'top' | 'height'>,
  vp: TimelineViewport,
  endSec: number,
): Tile {
  const x = timeToX(clip.timelineStartSec, vp);
  return { clip, x, width: timeToX(endSec, vp) - x, top: row.top, height: row.height };
}
