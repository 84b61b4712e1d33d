// Stills may play an animation of their own, and a cut must not show in it: their pieces go on from one another.

import { type OwnTime, ownTimeOf } from '#shared/compose/ownTime';
import { findClips } from '#shared/project/clips';
import { clipDurationSec, clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { setClipField } from './clipFields';

/** Pieces of one still that lie side by side, each going on from the one before it. */
export interface Run {
  readonly clipIds: readonly string[];
  /** Of all its pieces. */
  readonly lengthSec: number;
  /** How much of the animation comes before them, and how long all of it is. */
  readonly beforeSec: number;
  readonly durSec: number;
}

/** Times closer than this are the same but for rounding. */
const SAME_SEC = 1e-3;

/** What is left of a still keeps its place in an animation, and lets it last longer where it reaches past it. */
export function keepPlace(clip: Clip, { startSec, durSec }: OwnTime): void {
  const beforeSec = wholeMicroseconds(clip.timelineStartSec - startSec);
  const afterSec = wholeMicroseconds(startSec + durSec - clipEndSec(clip));
  if (beforeSec === 0 && afterSec === 0) delete clip.cutAway;
  else setClipField(clip, 'cutAway', { beforeSec, afterSec });
}

/** Else an edit that is taken back by hand would leave other last digits behind. */
function wholeMicroseconds(sec: number): number {
  return Math.max(0, Math.round(sec * 1e6) / 1e6);
}

export function runsOf(project: Project): Run[] {
  const pieces = project.clips
    .filter(({ cutAway }) => cutAway)
    .sort((a, b) => a.timelineStartSec - b.timelineStartSec);
  const runs: [Clip, ...Clip[]][] = [];
  const lastOnTrack = new Map<string, [Clip, ...Clip[]]>();
  for (const clip of pieces) {
    const run = lastOnTrack.get(clip.trackId);
    if (run && goesOn(run.at(-1) as Clip, clip)) {
      run.push(clip);
    } else {
      const next: [Clip] = [clip];
      runs.push(next);
      lastOnTrack.set(clip.trackId, next);
    }
  }
  return runs.map((run) => ({
    clipIds: run.map(({ id }) => id),
    lengthSec: lengthOf(run),
    beforeSec: run[0].cutAway?.beforeSec ?? 0,
    durSec: ownTimeOf(run[0]).durSec,
  }));
}

function goesOn(clip: Clip, next: Clip): boolean {
  const [own, nextOwn] = [ownTimeOf(clip), ownTimeOf(next)];
  const isSame = (a: number, b: number) => Math.abs(a - b) < SAME_SEC;
  return (
    clip.assetId === next.assetId &&
    isSame(clipEndSec(clip), next.timelineStartSec) &&
    isSame(own.startSec, nextOwn.startSec) &&
    isSame(own.durSec, nextOwn.durSec)
  );
}

/** Once its pieces have other lengths, a run plays what it played before: once, and evenly over all of them. */
export function playEvenly(project: Project, run: Run): void {
  const clips = findClips(project, run.clipIds);
  const factor = lengthOf(clips) / run.lengthSec;
  const durSec = run.durSec * factor;
  let beforeSec = run.beforeSec * factor;
  for (const clip of clips) {
    keepPlace(clip, { startSec: clip.timelineStartSec - beforeSec, durSec });
    beforeSec += clipDurationSec(clip);
  }
}

function lengthOf(clips: readonly Clip[]): number {
  return clips.reduce((sum, clip) => sum + clipDurationSec(clip), 0);
}

/** Runs an edit that may make some pieces longer or shorter. Where a piece goes, the others stay as they were cut. */
export function keepingRuns<Result>(project: Project, change: () => Result): Result {
  const runs = runsOf(project);
  const result = change();
  for (const run of runs) {
    const clips = findClips(project, run.clipIds);
    const isAsLong = Math.abs(lengthOf(clips) - run.lengthSec) <= TIME_EPS;
    if (!isAsLong && clips.length === run.clipIds.length) playEvenly(project, run);
  }
  return result;
}
