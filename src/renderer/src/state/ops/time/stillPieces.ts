// Stills may play an animation of their own, and a cut must not show in it: their pieces go on from one another.

import { ownTimeOf } from '#shared/compose/ownTime';
import { findClips } from '#shared/project/clips';
import { clipDurationSec, clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { keepPlace } from '../clips/fields';

/** Pieces of one still that lie side by side, each going on from the one before it. */
export interface StillRun {
  readonly clipIds: readonly string[];
  /** How long all its pieces are together. */
  readonly lengthSec: number;
  /** How much of the animation comes before them, and how long all of it is. */
  readonly beforeSec: number;
  readonly durSec: number;
}

/** Times closer than this are the same but for rounding. */
const SAME_SEC = 1e-3;

export function stillRuns(project: Project): StillRun[] {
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
export function playEvenly(project: Project, run: StillRun): void {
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
export function keepingStillRuns<Result>(project: Project, change: () => Result): Result {
  const runs = stillRuns(project);
  const result = change();
  for (const run of runs) {
    const clips = findClips(project, run.clipIds);
    const isAsLong = Math.abs(lengthOf(clips) - run.lengthSec) <= TIME_EPS;
    if (!isAsLong && clips.length === run.clipIds.length) playEvenly(project, run);
  }
  return result;
}
