import { clipsOnTrack, eventEndSec } from '#shared/project/clips';
import type { Project } from '#shared/types/project';
import type { OnionKey } from './onionKeys';

/** Where a clip has settled into what one of its events sets. */
export interface OnionTarget {
  readonly clipId: string;
  readonly timeSec: number;
}

/** The end of an event that is nearest to the playhead on one side of it; ends at the playhead don't count. */
export function findOnionKey(
  project: Project,
  playheadSec: number,
  dir: OnionKey,
  eps = 0.0001,
): OnionTarget | null {
  const side = dir === 'prev' ? -1 : 1;
  let best: OnionTarget | null = null;
  let bestAwaySec = Infinity;
  for (const track of project.tracks) {
    if (track.kind !== 'video' || track.hidden) continue;
    for (const clip of clipsOnTrack(project, track.id)) {
      for (const event of clip.events) {
        const timeSec = clip.timelineStartSec + eventEndSec(event);
        const awaySec = side * (timeSec - playheadSec);
        if (awaySec <= eps || awaySec >= bestAwaySec - eps) continue;
        best = { clipId: clip.id, timeSec };
        bestAwaySec = awaySec;
      }
    }
  }
  return best;
}
