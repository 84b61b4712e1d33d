import type { ClipIndex } from '#shared/project/clipIndex';
import type { CrossfadeZone } from '#shared/transitions/clipWindow';
import { type Clip, MAX_TRANSITION_SEC, type Track } from '#shared/types/project';
import { type TimelineViewport, timeToX, xToTime } from '../layout';
import type { FadeHandle } from '../overlay';

const GRAB_PX = 6;
/** A side shorter than this leaves its place to the clips' edges at the join. */
const JOIN_CLEAR_PX = 8;
const SAME_SEC = 1e-3;

/** The end of a cross fade's zone that a press takes. */
export function crossfadeHandleAt(
  index: ClipIndex,
  track: Track,
  vp: TimelineViewport,
  x: number,
): FadeHandle | null {
  if (track.locked) return null;
  let nearest: FadeHandle | null = null;
  let nearestPx = GRAB_PX;
  const sec = xToTime(x, vp);
  const reachSec = MAX_TRANSITION_SEC + GRAB_PX / vp.pixelsPerSecond;
  for (const { clip } of index.clipsBetween(track.id, sec - reachSec, sec + reachSec)) {
    const zone = startZone(index, clip);
    if (!zone) continue;
    for (const side of ['left', 'right'] as const) {
      const sideX = timeToX(side === 'left' ? zone.fromSec : zone.toSec, vp);
      if (Math.abs(sideX - timeToX(zone.joinSec, vp)) < JOIN_CLEAR_PX) continue;
      const distancePx = Math.abs(sideX - x);
      if (distancePx >= nearestPx) continue;
      nearestPx = distancePx;
      nearest = { clipId: clip.id, side, joinSec: clip.timelineStartSec };
    }
  }
  return nearest;
}

/** Where the handle stands; null once its clip or cross fade is gone. */
export function crossfadeHandleSec(index: ClipIndex, handle: FadeHandle | null): number | null {
  const clip = handle && index.clip(handle.clipId);
  const zone = clip && startZone(index, clip);
  if (!zone) return null;
  return handle.side === 'left' ? zone.fromSec : zone.toSec;
}

function startZone(index: ClipIndex, clip: Clip): CrossfadeZone | undefined {
  if (clip.transitionIn?.kind !== 'crossfade') return undefined;
  return index
    .crossfadeZones(clip)
    .find(({ joinSec }) => Math.abs(joinSec - clip.timelineStartSec) <= SAME_SEC);
}
