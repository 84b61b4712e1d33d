// Playing stretches of the timeline faster, on every unlocked track at once, so that all stays in step.

import { ClipIndex } from '#shared/project/clipIndex';
import type { TimeRange } from '#shared/project/time';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Project, TIME_EPS } from '#shared/types/project';
import { clipsNear } from './clipsNear';
import { clipsCrossing, splitClipsAt } from './splitOps';
import { squeezeClip } from './squeeze';

export interface RangeSpeedUp {
  /** How many clips play faster. */
  clips: number;
  /** How much shorter the timeline got. */
  savedSec: number;
}

export interface SpeedUps extends RangeSpeedUp {
  /** How many ranges held anything to speed up. */
  ranges: number;
}

export function speedUpTimeRange(
  project: Project,
  oneSec: number,
  otherSec: number,
  factor: number,
): RangeSpeedUp {
  const startSec = Math.max(0, Math.min(oneSec, otherSec));
  const endSec = Math.max(oneSec, otherSec);
  if (endSec - startSec <= TIME_EPS || factor <= 1) return { clips: 0, savedSec: 0 };
  for (const sec of [startSec, endSec]) {
    const crossing = clipsCrossing(project, sec).map(({ id }) => id);
    splitClipsAt(project, crossing, sec);
  }
  const open = new Set(project.tracks.filter(({ locked }) => !locked).map(({ id }) => id));
  const fromStart = project.clips.filter(
    (clip) => open.has(clip.trackId) && clip.timelineStartSec >= startSec - TIME_EPS,
  );
  const inside = new Set(fromStart.filter((clip) => clipEndSec(clip) <= endSec + TIME_EPS));
  if (inside.size === 0) return { clips: 0, savedSec: 0 };
  const savedSec = (endSec - startSec) * (1 - 1 / factor);
  for (const clip of fromStart) {
    if (inside.has(clip)) squeezeClip(clip, startSec, factor);
    else if (clip.timelineStartSec >= endSec - TIME_EPS) clip.timelineStartSec -= savedSec;
  }
  return { clips: inside.size, savedSec };
}

/** The same where the index still tells of all that lies in the range: only the clips there are looked at closely. */
function speedUpIndexed(
  project: Project,
  index: ClipIndex,
  startSec: number,
  endSec: number,
  factor: number,
): RangeSpeedUp {
  const open = new Set(project.tracks.filter(({ locked }) => !locked).map(({ id }) => id));
  const known = clipsNear(index, open, startSec - TIME_EPS, endSec + TIME_EPS);
  const part = { ...project, clips: [...known] };
  const done = speedUpTimeRange(part, startSec, endSec, factor);
  const near = new Set(part.clips);
  for (const clip of project.clips) {
    const isLater = clip.timelineStartSec >= endSec - TIME_EPS;
    if (isLater && open.has(clip.trackId) && !near.has(clip)) clip.timelineStartSec -= done.savedSec;
  }
  project.clips.push(...part.clips.slice(known.length));
  return done;
}

export function speedUpRanges(project: Project, ranges: readonly TimeRange[], factor: number): SpeedUps {
  const total: SpeedUps = { ranges: 0, clips: 0, savedSec: 0 };
  const index = new ClipIndex(project);
  /** Before this time everything still lies where the index found it. */
  let reachedSec = Number.POSITIVE_INFINITY;
  // From the latest to the earliest: a speed-up moves only what comes after it.
  for (const { startSec, endSec } of [...ranges].sort((a, b) => b.startSec - a.startSec)) {
    const isApart = startSec <= endSec && endSec < reachedSec - 2 * TIME_EPS;
    const { clips, savedSec } = isApart
      ? speedUpIndexed(project, index, startSec, endSec, factor)
      : speedUpTimeRange(project, startSec, endSec, factor);
    reachedSec = Math.min(reachedSec, startSec, endSec);
    if (clips === 0) continue;
    total.ranges += 1;
    total.clips += clips;
    total.savedSec += savedSec;
  }
  return total;
}

/** Where a moment of the recording lies once the ranges play faster. */
export function timeAfterSpeedUps(sec: number, ranges: readonly TimeRange[], factor: number): number {
  const passedSec = ranges.reduce(
    (sum, { startSec, endSec }) => sum + Math.max(0, Math.min(sec, endSec) - startSec),
    0,
  );
  return Math.max(0, sec - passedSec * (1 - 1 / factor));
}
