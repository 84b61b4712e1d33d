import { clipsOnTrack, findClip } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import { hasSpeedRamp } from '#shared/speed/speedRamp';
import { type Clip, MAX_SPEED, MIN_SPEED, type Project, TIME_EPS } from '#shared/types/project';
import { keepingEventFrames } from './eventFrames';

// Stretching gives clips the speed at which the grabbed one ends where it was pulled. In and out points stay.

export const STRETCH_SPEED_EVENTS =
  'Stretch: this clip has speed events, so its length is not one speed. Remove them first, or trim without Ctrl.';

const IN_THE_WAY = 'Stretch: the clip after it is in the way. Move or trim that one first.';

/** The times between which the grabbed clip's end may be put, and what to tell past them. */
export interface StretchRange {
  minEnd: number;
  maxEnd: number;
  minWhy: string;
  maxWhy: string;
}

/** Why these clips can't be stretched, or null. */
export function stretchBlocker(project: Project, clipIds: readonly string[]): string | null {
  const ramped = clipIds.some((id) => {
    const clip = findClip(project, id);
    return clip && hasSpeedRamp(clip);
  });
  return ramped ? STRETCH_SPEED_EVENTS : null;
}

/** The length of the clip's source. */
export function span(clip: Clip): number {
  return Math.max(0, clip.sourceOutSec - clip.sourceInSec);
}

/** Refused when even the shortest length would reach into the next clip. */
export function stretchRange(
  project: Project,
  grabbed: Clip,
  clipIds: readonly string[],
  frameSec: number,
): StretchRange | { refused: string } {
  const startSec = grabbed.timelineStartSec;
  const fastestSec = span(grabbed) / MAX_SPEED;
  const minEnd = startSec + Math.max(fastestSec, frameSec);
  const slowestEnd = Math.max(minEnd, startSec + span(grabbed) / MIN_SPEED);
  const roomEnd = roomToStretch(project, grabbed, clipIds);
  if (roomEnd < minEnd - TIME_EPS) return { refused: IN_THE_WAY };
  return {
    minEnd: Math.min(minEnd, roomEnd),
    maxEnd: Math.min(slowestEnd, roomEnd),
    minWhy:
      fastestSec < frameSec
        ? 'Stretch: the clip is already one frame long.'
        : `Stretch: ${MAX_SPEED}x is as fast as a clip plays.`,
    maxWhy: roomEnd < slowestEnd ? IN_THE_WAY : `Stretch: ${MIN_SPEED}x is as slow as a clip plays.`,
  };
}

/** Where the grabbed clip ends when the first of the clips, all at one speed, reaches the clip after it. */
function roomToStretch(project: Project, grabbed: Clip, clipIds: readonly string[]): number {
  let roomEnd = Number.POSITIVE_INFINITY;
  for (const id of clipIds) {
    const clip = findClip(project, id);
    if (!clip || span(clip) === 0) continue;
    const endSec = clipEndSec(clip) - TIME_EPS;
    const next = clipsOnTrack(project, clip.trackId).find(
      (other) => other.timelineStartSec >= endSec && !clipIds.includes(other.id),
    );
    if (!next) continue;
    const roomSec = next.timelineStartSec - clip.timelineStartSec;
    roomEnd = Math.min(roomEnd, grabbed.timelineStartSec + (span(grabbed) * roomSec) / span(clip));
  }
  return roomEnd;
}

/** The speed at which the clip ends there, as far as speeds go. */
export function speedForEnd(clip: Clip, endSec: number): number {
  const lengthSec = endSec - clip.timelineStartSec;
  if (lengthSec <= 0) return MAX_SPEED;
  return Math.min(MAX_SPEED, Math.max(MIN_SPEED, span(clip) / lengthSec));
}

/** Answers the speed that all the clips now have; null when the grabbed one is gone. */
export function stretchToEnd(
  project: Project,
  grabbedId: string,
  clipIds: readonly string[],
  endSec: number,
): number | null {
  const grabbed = findClip(project, grabbedId);
  if (!grabbed) return null;
  const speed = speedForEnd(grabbed, endSec);
  for (const id of clipIds) {
    const clip = findClip(project, id);
    if (!clip) continue;
    keepingEventFrames(clip, () => {
      clip.speed = speed;
    });
  }
  return speed;
}
