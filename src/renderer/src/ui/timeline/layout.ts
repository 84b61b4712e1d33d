import type { Track, TrackKind } from '#shared/types/project';
import type { ProjectStore } from '../../state/projectStore';

// Where things stand on the timeline, in layout pixels of its surface. Top to bottom: the ruler, the strips of
// captions and tints, and the rows, which scroll under them. The track headers stand left of the lanes.

export const TimelineLayout = {
  headerWidth: 120,
  rulerHeight: 26,
  captionRowHeight: 32,
  tintRowHeight: 40,
  trackHeight: 96,
  /** In low windows, where a film would be out of view under three rows of titles and the like. */
  lowTrackHeight: 70,
  lowBelowHeight: 440,
  /** In the tall layout, once the timeline is so high that several of them are in view. */
  roomyTrackHeight: 168,
  roomyFromHeight: 780,
  minTrackHeight: 28,
  maxTrackHeight: 480,
  /** Below every row. */
  trackGap: 2,
  /** Also the height of a track without clips. */
  newTrackRowHeight: 42,
  /** A press this near to a clip's end takes the end. */
  edgeGrabPx: 14,
  rowEdgeGrabPx: 4,
  snapPx: 10,
  /** A clip's tile stands off its row's top and bottom. */
  tileInset: 3,
} as const;

const { headerWidth, rulerHeight, trackGap, newTrackRowHeight } = TimelineLayout;

/** What part of the edit is in view, and how large. Belongs to the window: never saved, the same for all projects. */
export interface TimelineViewport {
  /** The time at the left end of the lanes. */
  scrollX: number;
  /** How far the rows are scrolled up, in pixels. */
  scrollY: number;
  pixelsPerSecond: number;
  /** Whether there are rows above and below the tracks that make a new track. */
  newTrackRows: boolean;
  /** The height of the captions strip: 0 while there are none. */
  captionRow?: number;
  /** The height of the tint strip: 0 without a tint track. */
  tintRow?: number;
  /** Heights that rows were dragged to, by track. */
  trackHeights?: Map<string, number>;
  /** The height of all other rows. */
  defaultTrackHeight: number;
  /** Tracks without clips are thin, whatever their height was. */
  emptyTracks: ReadonlySet<string>;
}

export function lanesTop(vp: TimelineViewport): number {
  return tintRowTop(vp) + (vp.tintRow ?? 0);
}

export function tintRowTop(vp: TimelineViewport): number {
  return rulerHeight + (vp.captionRow ?? 0);
}

export function timeToX(sec: number, vp: TimelineViewport): number {
  return headerWidth + (sec - vp.scrollX) * vp.pixelsPerSecond;
}

export function xToTime(x: number, vp: TimelineViewport): number {
  return Math.max(0, timeUnder(x, vp));
}

/** Negative before the start: a drag works from how far the pointer has gone. */
export function timeUnder(x: number, vp: TimelineViewport): number {
  return (x - headerWidth) / vp.pixelsPerSecond + vp.scrollX;
}

/** The height of a row that nobody has dragged. */
export function usualTrackHeight(timelineHeight: number, isWide: boolean): number {
  const { lowTrackHeight, lowBelowHeight, trackHeight, roomyTrackHeight, roomyFromHeight } = TimelineLayout;
  if (timelineHeight < lowBelowHeight) return lowTrackHeight;
  return isWide || timelineHeight < roomyFromHeight ? trackHeight : roomyTrackHeight;
}

function clampTrackHeight(height: number): number {
  const { minTrackHeight, maxTrackHeight } = TimelineLayout;
  return Math.round(Math.min(maxTrackHeight, Math.max(minTrackHeight, height)));
}

export function trackHeightOf(trackId: string, vp: TimelineViewport): number {
  if (vp.emptyTracks.has(trackId)) return newTrackRowHeight;
  return vp.trackHeights?.get(trackId) ?? vp.defaultTrackHeight;
}

export function setTrackHeight(trackId: string, height: number, vp: TimelineViewport): void {
  vp.trackHeights ??= new Map();
  vp.trackHeights.set(trackId, clampTrackHeight(height));
}

/** What a new-track row takes up. */
function newRowSpace(vp: TimelineViewport): number {
  return vp.newTrackRows ? newTrackRowHeight + trackGap : 0;
}

/** For an index past the last track, where the next one would begin. */
export function trackTop(tracks: readonly Track[], index: number, vp: TimelineViewport): number {
  return lanesTop(vp) - vp.scrollY + newRowSpace(vp) + heightOfRows(tracks.slice(0, index), vp);
}

export function totalTracksHeight(tracks: readonly Track[], vp: TimelineViewport): number {
  return 2 * newRowSpace(vp) + heightOfRows(tracks, vp);
}

function heightOfRows(tracks: readonly Track[], vp: TimelineViewport): number {
  return tracks.reduce((sum, { id }) => sum + trackHeightOf(id, vp) + trackGap, 0);
}

/** The gap below a row belongs to it; -1 where there is no track. */
export function trackIndexAtY(y: number, tracks: readonly Track[], vp: TimelineViewport): number {
  if (y < lanesTop(vp)) return -1;
  let top = trackTop(tracks, 0, vp);
  if (y < top) return -1;
  return tracks.findIndex(({ id }) => {
    top += trackHeightOf(id, vp) + trackGap;
    return y < top;
  });
}

export function newTrackRowTop(
  kind: TrackKind,
  tracks: readonly Track[],
  vp: TimelineViewport,
): number | null {
  if (!vp.newTrackRows) return null;
  return kind === 'video' ? lanesTop(vp) - vp.scrollY : trackTop(tracks, tracks.length, vp);
}

/** Everything below the tracks counts as the row for new sound. */
export function newTrackRowAtY(y: number, tracks: readonly Track[], vp: TimelineViewport): TrackKind | null {
  const videoTop = newTrackRowTop('video', tracks, vp);
  const audioTop = newTrackRowTop('audio', tracks, vp);
  if (videoTop === null || audioTop === null || y < lanesTop(vp)) return null;
  if (y >= videoTop && y < videoTop + newRowSpace(vp)) return 'video';
  return y >= audioTop ? 'audio' : null;
}

function emptyTrackIds(tracks: readonly Track[], store: ProjectStore): Set<string> {
  const empty = new Set(tracks.map(({ id }) => id));
  for (const { trackId } of store.project.clips) empty.delete(trackId);
  return empty;
}

export function syncEmptyTracks(tracks: readonly Track[], store: ProjectStore, vp: TimelineViewport): void {
  vp.emptyTracks = emptyTrackIds(tracks, store);
}
