import type { ClipIndex } from '#shared/project/clipIndex';
import type { Clip, Track } from '#shared/types/project';
import type { TimeRange } from '../../state/timelineView';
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

interface Placed {
  readonly clips: readonly Clip[];
  readonly startsSec: Float64Array;
  readonly endsSec: Float64Array;
  /** The latest end up to each clip: while clips are dragged over others, a long one may reach past the next. */
  readonly reachesSec: Float64Array;
}

const placedByIndex = new WeakMap<ClipIndex, Map<string, Placed>>();

export function tileRow(tracks: readonly Track[], at: number, vp: TimelineViewport): TileRow | null {
  const track = tracks[at];
  if (!track) return null;
  const { tileInset } = TimelineLayout;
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
    return row && row.top + row.height > lanesTop(vp) && row.top < surfaceHeight ? [row] : [];
  });
}

/** The track's clips that touch this stretch of time, by start, each with its end. */
export function visitClipsBetween(
  index: ClipIndex,
  trackId: string,
  { startSec, endSec }: TimeRange,
  visit: (clip: Clip, clipEndSec: number) => void,
): void {
  const { clips, startsSec, endsSec, reachesSec } = placedOnTrack(index, trackId);
  const first = countUntil(reachesSec, (reachSec) => reachSec >= startSec);
  for (let at = first; at < clips.length && (startsSec[at] as number) <= endSec; at += 1) {
    const clipEndSec = endsSec[at] as number;
    if (clipEndSec >= startSec) visit(clips[at] as Clip, clipEndSec);
  }
}

export function clipsBetween(index: ClipIndex, trackId: string, range: TimeRange): Clip[] {
  const clips: Clip[] = [];
  visitClipsBetween(index, trackId, range, (clip) => clips.push(clip));
  return clips;
}

export function tileOf(
  clip: Clip,
  row: Pick<TileRow, 'top' | 'height'>,
  vp: TimelineViewport,
  endSec: number,
): Tile {
  const x = timeToX(clip.timelineStartSec, vp);
  return { clip, x, width: timeToX(endSec, vp) - x, top: row.top, height: row.height };
}

function placedOnTrack(index: ClipIndex, trackId: string): Placed {
  const known = placedByIndex.get(index) ?? new Map<string, Placed>();
  placedByIndex.set(index, known);
  let placed = known.get(trackId);
  if (!placed) {
    const clips = index.clipsOnTrack(trackId);
    placed = {
      clips,
      startsSec: new Float64Array(clips.length),
      endsSec: new Float64Array(clips.length),
      reachesSec: new Float64Array(clips.length),
    };
    let reachSec = 0;
    for (const [at, clip] of clips.entries()) {
      const endSec = index.endSec(clip);
      reachSec = Math.max(reachSec, endSec);
      placed.startsSec[at] = clip.timelineStartSec;
      placed.endsSec[at] = endSec;
      placed.reachesSec[at] = reachSec;
    }
    known.set(trackId, placed);
  }
  return placed;
}

/** How many of the sorted values come before the first that passes. */
function countUntil(sorted: Float64Array, passes: (value: number) => boolean): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(sorted[middle] as number)) high = middle;
    else low = middle + 1;
  }
  return low;
}
