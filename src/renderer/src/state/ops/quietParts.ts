// The stretches of the edit in which nothing is heard.

import { heardClips } from '#shared/compose/seenAndHeard';
import { ClipIndex } from '#shared/project/clipIndex';
import type { TimeRange } from '#shared/project/time';
import type { HeardMoments } from '#shared/sound/heardMoments';
import { clipEndSec } from '#shared/speed/clipTime';
import { offsetOnPieces, speedPieces, speedPoints } from '#shared/speed/speedRamp';
import type { Clip, Project } from '#shared/types/project';

export interface QuietOptions {
  /** The shortest quiet run that counts, before the padding. */
  minQuietSec: number;
  /** Kept at both ends of a quiet run. */
  padSec: number;
  stepSec: number;
}

export const DEFAULT_QUIET: Readonly<QuietOptions> = {
  minQuietSec: 3,
  padSec: 0.15,
  stepSec: 0.01,
};

/** Keeps a time that lies on the edge of a step or a peak from falling on its other side by rounding. */
const HAIR_SEC = 1e-6;

/** The clips that can be heard. */
export function audibleClips(project: Project): Clip[] {
  return heardClips(new ClipIndex(project)).map(({ clip }) => clip);
}

/** Listens to the clips whose sound could be read, by asset, and answers the quiet stretches in order. */
export function findQuietParts(
  clips: readonly Clip[],
  sounds: ReadonlyMap<string, HeardMoments>,
  options: QuietOptions = DEFAULT_QUIET,
): TimeRange[] {
  const listened = clips.filter(({ assetId }) => sounds.has(assetId));
  if (listened.length === 0) return [];
  const startSec = listened.reduce((first, clip) => Math.min(first, clip.timelineStartSec), Infinity);
  const endSec = listened.reduce((last, clip) => Math.max(last, clipEndSec(clip)), 0);
  // One byte a step: 1 where anything is heard.
  const loud = new Uint8Array(Math.ceil((endSec - startSec) / options.stepSec));
  for (const clip of listened) {
    markLoudSteps(loud, clip, sounds.get(clip.assetId) as HeardMoments, startSec, options.stepSec);
  }
  return quietRuns(loud, startSec, endSec, options);
}

function markLoudSteps(
  loud: Uint8Array,
  clip: Clip,
  { perSec, heard }: HeardMoments,
  fromSec: number,
  stepSec: number,
): void {
  const lengthSec = clipEndSec(clip) - clip.timelineStartSec;
  const points = speedPoints(clip);
  const pieces = points && speedPieces(points);
  const momentAt = (offsetSec: number) =>
    0.5 + perSec * (clip.sourceInSec + (pieces ? offsetOnPieces(pieces, offsetSec) : offsetSec * clip.speed));
  const beforeSec = clip.timelineStartSec - fromSec;
  const first = Math.ceil((beforeSec - HAIR_SEC) / stepSec);
  for (let step = first; step < loud.length; step++) {
    const offsetSec = Math.max(0, step * stepSec - beforeSec);
    if (offsetSec >= lengthSec - HAIR_SEC) return;
    if (loud[step]) continue;
    const from = Math.floor(momentAt(offsetSec) + HAIR_SEC);
    const to = Math.ceil(momentAt(Math.min(offsetSec + stepSec, lengthSec)) - HAIR_SEC);
    if (heard.subarray(from, to).includes(1)) loud[step] = 1;
  }
}

function quietRuns(
  loud: Uint8Array,
  startSec: number,
  endSec: number,
  { minQuietSec, padSec, stepSec }: QuietOptions,
): TimeRange[] {
  const runs: TimeRange[] = [];
  let step = loud.indexOf(0);
  while (step >= 0) {
    const next = loud.indexOf(1, step);
    const fromSec = startSec + step * stepSec;
    const toSec = next < 0 ? endSec : startSec + next * stepSec;
    const isLongEnough = toSec - fromSec >= minQuietSec - HAIR_SEC;
    if (isLongEnough && toSec - padSec > fromSec + padSec) {
      runs.push({ startSec: fromSec + padSec, endSec: toSec - padSec });
    }
    step = next < 0 ? -1 : loud.indexOf(0, next);
  }
  return runs;
}
