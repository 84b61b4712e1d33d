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

/** In a noisy room only the strongest syllables stand out long enough; the others of a word lie this near to them. */
const WORD_SEC = 0.5;
const SYLLABLE_GAP_SEC = 0.25;

/** Words begin and end softly: for so long at most, and with peaks over so much of the way from quiet to loud. */
const SOFT_SEC = 0.3;
const SOFT_SHARE = 0.2;

/** Waveforms are kept in steps of this size, and room noise may reach the first one. */
const PEAK_STEP = 0.01;

/** What is heard in a step of time. */
const SOFT = 1;
const LOUD = 2;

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
  const levels = new Uint8Array(Math.ceil((endSec - startSec) / options.stepSec));
  for (const clip of heard) {
    markSounds(levels, clip, waveforms.get(clip.assetId) as WaveformPeaks, startSec, options.stepSec);
  }
  return quietRuns(wordsIn(levels, options), startSec, endSec, options);
}

function markSounds(
  levels: Uint8Array,
  clip: Clip,
  waveform: WaveformPeaks,
  fromSec: number,
  stepSec: number,
): void {
  const loudPeak = Math.max(PEAK_STEP, quietThreshold(waveform));
  const softPeak = Math.max(PEAK_STEP, quietThreshold(waveform, SOFT_SHARE));
  const lengthSec = clipEndSec(clip) - clip.timelineStartSec;
  const points = speedPoints(clip);
  const pieces = points && speedPieces(points);
  const sourceAt = (offsetSec: number) =>
    clip.sourceInSec + (pieces ? offsetOnPieces(pieces, offsetSec) : offsetSec * clip.speed);
  const beforeSec = clip.timelineStartSec - fromSec;
  const first = Math.ceil((beforeSec - HAIR_SEC) / stepSec);
  for (let step = first; step < levels.length; step++) {
    const offsetSec = Math.max(0, step * stepSec - beforeSec);
    if (offsetSec >= lengthSec - HAIR_SEC) return;
    if (levels[step] === LOUD) continue;
    const peak = peakInRange(
      waveform,
      sourceAt(offsetSec) + HAIR_SEC,
      sourceAt(Math.min(offsetSec + stepSec, lengthSec)) - HAIR_SEC,
    );
    if (peak > loudPeak) levels[step] = LOUD;
    else if (peak > softPeak) levels[step] = SOFT;
  }
}

interface Sound {
  readonly from: number;
  readonly to: number;
}

/** One byte a step: 1 where anything is heard, from its soft beginning to its soft end. */
function wordsIn(levels: Uint8Array, options: QuietOptions): Uint8Array {
  const heard = new Uint8Array(levels.length);
  const softSteps = Math.round(SOFT_SEC / options.stepSec);
  for (const { from, to } of withoutClicks(loudRuns(levels), options)) {
    const earliest = Math.max(0, from - softSteps);
    const first = levels.subarray(earliest, to).findIndex((level) => level > 0);
    const last = levels.subarray(from, to + softSteps).findLastIndex((level) => level > 0);
    heard.fill(1, earliest + first, from + last + 1);
  }
  return heard;
}

/** Short sounds are not heard, unless a word begins or ends with them. */
function withoutClicks(sounds: readonly Sound[], { minSoundSec, stepSec }: QuietOptions): Sound[] {
  const kept = new Set(sounds.filter(({ from, to }) => to - from >= Math.round(minSoundSec / stepSec)));
  const words = new Set(kept);
  const isNear = (a: Sound | undefined, b: Sound, sec: number) =>
    a !== undefined && (Math.max(a.from, b.from) - Math.min(a.to, b.to)) * stepSec <= sec;
  for (const inOrder of [sounds, sounds.toReversed()]) {
    let word: Sound | undefined;
    let last: Sound | undefined;
    for (const sound of inOrder) {
      if (words.has(sound)) word = sound;
      else if (!isNear(word, sound, WORD_SEC) || !isNear(last, sound, SYLLABLE_GAP_SEC)) continue;
      last = sound;
      kept.add(sound);
    }
  }
  return [...kept];
}

function loudRuns(levels: Uint8Array): Sound[] {
  const runs: Sound[] = [];
  for (let from = levels.indexOf(LOUD); from >= 0; ) {
    let to = from + 1;
    while (levels[to] === LOUD) to += 1;
    runs.push({ from, to });
    from = levels.indexOf(LOUD, to);
  }
  return runs;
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
