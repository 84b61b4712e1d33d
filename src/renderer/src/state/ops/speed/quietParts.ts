// The stretches of the edit in which nothing is heard.

import { heardClips } from '#shared/compose/seenAndHeard';
import { ClipIndex } from '#shared/project/clipIndex';
import type { TimeRange } from '#shared/project/time';
import { peakInRange, quietThreshold } from '#shared/sound/peakMath';
import { clipEndSec } from '#shared/speed/clipTime';
import { offsetOnPieces, speedPieces, speedPoints } from '#shared/speed/speedRamp';
import type { WaveformPeaks } from '#shared/types/media';
import type { Clip, Project } from '#shared/types/project';

export interface QuietOptions {
  /** The shortest quiet run that counts, before the padding. */
  minQuietSec: number;
  /** Kept at both ends of a quiet run. */
  padSec: number;
  stepSec: number;
  /** Shorter sounds, such as the clicks of keys, are not heard. */
  minSoundSec: number;
}

export const DEFAULT_QUIET: Readonly<QuietOptions> = {
  minQuietSec: 3,
  padSec: 0.15,
  stepSec: 0.01,
  minSoundSec: 0.1,
};

/** Words begin and end with short and soft sounds, which lie this near to a longer one. */
const WORD_SEC = 0.5;

/** The softest sound that a waveform knows, as it is kept in steps of 0.001. */
const SILENCE_DB = -60;

/** Keeps a time that lies on the edge of a step or a peak from falling on its other side by rounding. */
const HAIR_SEC = 1e-6;

/** The clips that can be heard. */
export function audibleClips(project: Project): Clip[] {
  return heardClips(new ClipIndex(project)).map(({ clip }) => clip);
}

/** Listens to the clips whose waveform is there, by asset, and answers the quiet stretches in order. */
export function findQuietParts(
  clips: readonly Clip[],
  waveforms: ReadonlyMap<string, WaveformPeaks>,
  options: QuietOptions = DEFAULT_QUIET,
): TimeRange[] {
  const heard = clips.filter(({ assetId }) => waveforms.has(assetId));
  if (heard.length === 0) return [];
  const startSec = heard.reduce((first, clip) => Math.min(first, clip.timelineStartSec), Infinity);
  const endSec = heard.reduce((last, clip) => Math.max(last, clipEndSec(clip)), 0);
  const loud = new Uint8Array(Math.ceil((endSec - startSec) / options.stepSec));
  for (const clip of heard) {
    markLoud(loud, clip, waveforms.get(clip.assetId) as WaveformPeaks, startSec, options.stepSec);
  }
  return quietRuns(soundsIn(loud, options), startSec, endSec, options);
}

/** One byte a step: 1 where the clip is loud. */
function markLoud(
  loud: Uint8Array,
  clip: Clip,
  waveform: WaveformPeaks,
  fromSec: number,
  stepSec: number,
): void {
  const threshold = quietThreshold(waveform, SILENCE_DB);
  const lengthSec = clipEndSec(clip) - clip.timelineStartSec;
  const points = speedPoints(clip);
  const pieces = points && speedPieces(points);
  const sourceAt = (offsetSec: number) =>
    clip.sourceInSec + (pieces ? offsetOnPieces(pieces, offsetSec) : offsetSec * clip.speed);
  const beforeSec = clip.timelineStartSec - fromSec;
  const first = Math.ceil((beforeSec - HAIR_SEC) / stepSec);
  for (let step = first; step < loud.length; step++) {
    const offsetSec = Math.max(0, step * stepSec - beforeSec);
    if (offsetSec >= lengthSec - HAIR_SEC) return;
    if (loud[step] === 1) continue;
    const peak = peakInRange(
      waveform,
      sourceAt(offsetSec) + HAIR_SEC,
      sourceAt(Math.min(offsetSec + stepSec, lengthSec)) - HAIR_SEC,
    );
    if (peak > threshold) loud[step] = 1;
  }
}

/** One byte a step: 1 from the first to the last loud moment of a sound. Clicks alone are none. */
function soundsIn(loud: Uint8Array, { minSoundSec, stepSec }: QuietOptions): Uint8Array {
  const sounds = new Uint8Array(loud.length);
  const wordSteps = Math.round(WORD_SEC / stepSec);
  for (const [from, to] of runsOf(1, loud)) {
    if (to - from < Math.round(minSoundSec / stepSec)) continue;
    const first = loud.indexOf(1, Math.max(0, from - wordSteps));
    sounds.fill(1, first, loud.lastIndexOf(1, to - 1 + wordSteps) + 1);
  }
  return sounds;
}

function quietRuns(
  sounds: Uint8Array,
  startSec: number,
  endSec: number,
  { minQuietSec, padSec, stepSec }: QuietOptions,
): TimeRange[] {
  const runs: TimeRange[] = [];
  for (const [from, to] of runsOf(0, sounds)) {
    const fromSec = startSec + from * stepSec;
    const toSec = Math.min(endSec, startSec + to * stepSec);
    const isLongEnough = toSec - fromSec >= minQuietSec - HAIR_SEC;
    if (isLongEnough && toSec - padSec > fromSec + padSec) {
      runs.push({ startSec: fromSec + padSec, endSec: toSec - padSec });
    }
  }
  return runs;
}

/** Every stretch of steps with this value: its first step, and the one after its last. */
function* runsOf(value: 0 | 1, steps: Uint8Array): Generator<[from: number, to: number]> {
  for (let from = steps.indexOf(value); from >= 0; ) {
    const next = steps.indexOf(1 - value, from);
    const to = next < 0 ? steps.length : next;
    yield [from, to];
    from = steps.indexOf(value, to);
  }
}
