import { clipsOnTrack } from '#shared/project/clips';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';

/** A place where a track got longer, or shorter when `bySec` is below 0. */
export interface TrackGrowth {
  trackId: string;
  /** The clips that start here or later follow. */
  fromSec: number;
  bySec: number;
  /** The clip that grew, which never follows itself, however short it was. */
  grown?: Clip;
}

/** Each clip moves by all that its track grew before it, so the clips keep their distance. */
export function moveLaterClips(project: Project, growths: readonly TrackGrowth[]): void {
  for (const trackId of new Set(growths.map((growth) => growth.trackId))) {
    const ahead = growths.filter((growth) => growth.trackId === trackId);
    ahead.sort((a, b) => b.fromSec - a.fromSec);
    let next = ahead.pop();
    let movedSec = 0;
    for (const clip of clipsOnTrack(project, trackId)) {
      while (next && next.grown !== clip && next.fromSec <= clip.timelineStartSec + TIME_EPS) {
        movedSec += next.bySec;
        next = ahead.pop();
      }
      clip.timelineStartSec = Math.max(0, clip.timelineStartSec + movedSec);
    }
  }
}
