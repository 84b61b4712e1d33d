import { clipsOnTrack, findClip, findClips } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import { hasSpeedRamp } from '#shared/speed/speedRamp';
import { type Clip, MAX_SPEED, MIN_SPEED, type Project, TIME_EPS } from '#shared/types/project';
import { keepingEventFrames } from '../clips/eventFrames';
import { inPointBeside, startFor } from '../time/clipEdges';
import { keepingStillRuns } from '../time/stillPieces';

// Stretching gives clips the speed at which the grabbed one ends where it was pulled. In and out points stay.

export const STRETCH_SPEED_EVENTS =
  'Stretch: this clip has speed events, so its length is not one speed. Remove them first, or trim without Ctrl.';

const inTheWay = (side: 'before' | 'after') =>
  `Stretch: the clip ${side} it is in the way. Move or trim that one first.`;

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

interface Limit {
  /** The grabbed clip's end. */
  readonly sec: number;
  readonly why: string;
}

/** Refused when even the shortest length would reach into another clip. */
export function stretchRange(
  project: Project,
  grabbed: Clip,
  clipIds: readonly string[],
  frameSec: number,
): StretchRange | { refused: string } {
  const startSec = grabbed.timelineStartSec;
  const fastest = {
    sec: startSec + span(grabbed) / MAX_SPEED,
    why: `Stretch: ${MAX_SPEED}x is as fast as a clip plays.`,
  };
  const slowest = {
    sec: startSec + span(grabbed) / MIN_SPEED,
    why: `Stretch: ${MIN_SPEED}x is as slow as a clip plays.`,
  };
  const { least, most } = roomToStretch(project, grabbed, clipIds, frameSec);
  const min = [fastest, ...least].reduce((latest, limit) => (limit.sec > latest.sec ? limit : latest));
  const max = [slowest, ...most].reduce((first, limit) => (limit.sec < first.sec ? limit : first));
  if (max !== slowest && max.sec < min.sec - TIME_EPS) return { refused: max.why };
  return {
    minEnd: min.sec,
    maxEnd: Math.max(min.sec, max.sec),
    minWhy: min.why,
    maxWhy: max.why,
  };
}

/**
 * All the clips spread or close up around the grabbed one's start. How far is up to the first of them that reaches a
 * clip beside it, or lasts a single frame.
 */
function roomToStretch(
  project: Project,
  grabbed: Clip,
  clipIds: readonly string[],
  frameSec: number,
): { least: Limit[]; most: Limit[] } {
  const fromSec = grabbed.timelineStartSec;
  const lengthSec = clipEndSec(grabbed) - fromSec;
  const least: Limit[] = [];
  const most: Limit[] = [];
  for (const clip of findClips(project, clipIds)) {
    // As shares of the grabbed clip's length, which stay the same.
    const start = (inPointBeside(grabbed, clip) - grabbed.sourceInSec) / span(grabbed);
    const length = span(clip) / span(grabbed);
    const others = clipsOnTrack(project, clip.trackId).filter(({ id }) => !clipIds.includes(id));
    const next = others.find(({ timelineStartSec }) => timelineStartSec >= clipEndSec(clip) - TIME_EPS);
    const previous = others.findLast(({ timelineStartSec }) => timelineStartSec < clip.timelineStartSec);
    const limit = (share: number, toSec: number, why: string): Limit => ({
      sec: fromSec + (toSec - fromSec) / share,
      why,
    });
    least.push(limit(length, fromSec + frameSec, 'Stretch: the clip is already one frame long.'));
    const end = start + length;
    if (next) (end > 0 ? most : least).push(limit(end, next.timelineStartSec, inTheWay('after')));
    if (Math.abs(start * lengthSec) > TIME_EPS) {
      const before = limit(start, previous ? clipEndSec(previous) : 0, inTheWay('before'));
      (start < 0 ? most : least).push(before);
    }
  }
  return { least, most };
}

/** The speed at which the clip ends there, as far as speeds go. */
function speedForEnd(clip: Clip, endSec: number): number {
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
  const clips = findClips(project, clipIds);
  // Partners that start at other times go on playing beside the grabbed one what they played before.
  const inPoints = clips.map((clip) => inPointBeside(grabbed, clip));
  keepingStillRuns(project, () => {
    for (const clip of clips) {
      keepingEventFrames(clip, () => {
        clip.speed = speed;
      });
    }
  });
  for (const [at, clip] of clips.entries()) {
    clip.timelineStartSec = Math.max(0, startFor(grabbed, inPoints[at] as number));
  }
  return speed;
}
