// How loud a file is, read from its waveform.

import type { WaveformPeaks } from '../types/media';

/** The level given to silence. */
const FLOOR_DB = -100;
/** Whatever lies below this is quiet in any file. */
const QUIET_DB = -50;
/** Sound begins so much of the way from a file's quiet moments to its loud ones. */
const LOUD_SHARE = 0.4;
/** A file whose loud and quiet moments lie closer together is loud, or silent, all the time. */
const STEADY_DB = 12;

export function toDb(level: number): number {
  return level > 0 ? Math.max(FLOOR_DB, 20 * Math.log10(level)) : FLOOR_DB;
}

/** The value that this share of a rising list lies at or below. */
export function percentile(sorted: ArrayLike<number>, fraction: number): number | undefined {
  return sorted[Math.floor((sorted.length - 1) * fraction)];
}

/** The level above which a peak of this file counts as sound. Silence counts as `silenceDb`. */
export function quietThreshold(wave: WaveformPeaks, silenceDb = FLOOR_DB): number {
  const range = rangeOf(wave);
  if (!range) return 1;
  const quietDb = Math.max(silenceDb, range.quietDb);
  const rangeDb = range.loudDb - quietDb;
  const thresholdDb = rangeDb < STEADY_DB ? QUIET_DB : Math.max(quietDb + LOUD_SHARE * rangeDb, QUIET_DB);
  return 10 ** (thresholdDb / 20);
}

/** Whether the file is about as loud, or as silent, all the time. */
export function isSteady(wave: WaveformPeaks): boolean {
  const range = rangeOf(wave);
  return range !== null && range.loudDb - range.quietDb < STEADY_DB;
}

interface LoudnessRange {
  readonly quietDb: number;
  readonly loudDb: number;
}

/** An hour of peaks takes a while to sort, and each of its many pieces may ask. */
const knownRanges = new WeakMap<WaveformPeaks, LoudnessRange | null>();

/** From the quiet moments to the loud ones. */
function rangeOf(wave: WaveformPeaks): LoudnessRange | null {
  const known = knownRanges.get(wave);
  if (known !== undefined) return known;
  const sorted = Float64Array.from(wave.peaks).sort();
  const levelAt = (share: number) => toDb(percentile(sorted, share) ?? 0);
  const range = sorted.length > 0 ? { quietDb: levelAt(0.2), loudDb: levelAt(0.98) } : null;
  knownRanges.set(wave, range);
  return range;
}

/** The highest peak between two source times, which come in any order. */
export function peakInRange({ peaks, peaksPerSec }: WaveformPeaks, oneSec: number, otherSec: number): number {
  const first = Math.max(0, Math.floor(Math.min(oneSec, otherSec) * peaksPerSec));
  const last = Math.min(peaks.length - 1, Math.floor(Math.max(oneSec, otherSec) * peaksPerSec));
  let highest = 0;
  for (let index = first; index <= last; index++) {
    const peak = peaks[index] as number;
    if (peak > highest) highest = peak;
  }
  return highest;
}
