// How loud a file is, read from its waveform.

import type { WaveformPeaks } from '../types/media';

/** The level given to silence. */
const FLOOR_DB = -100;
/** Whatever lies below this is quiet in any file. */
const QUIET_DB = -50;
/** A file whose loud and quiet moments lie closer together is loud, or silent, all the time. */
const STEADY_DB = 12;

export function toDb(level: number): number {
  return level > 0 ? Math.max(FLOOR_DB, 20 * Math.log10(level)) : FLOOR_DB;
}

/** The value that this share of a rising list lies at or below. */
export function percentile(sorted: ArrayLike<number>, fraction: number): number | undefined {
  return sorted[Math.floor((sorted.length - 1) * fraction)];
}

/**
 * The level above which a peak of this file counts as sound: so much of the way from its noise floor to its loud
 * moments.
 */
export function quietThreshold(wave: WaveformPeaks, share = 0.4): number {
  const range = rangeOf(wave);
  if (!range) return 1;
  const { quietDb, rangeDb } = range;
  const thresholdDb = rangeDb < STEADY_DB ? QUIET_DB : Math.max(quietDb + share * rangeDb, QUIET_DB);
  return 10 ** (thresholdDb / 20);
}

/** Whether the file is about as loud, or as silent, all the time. */
export function isSteady(wave: WaveformPeaks): boolean {
  const range = rangeOf(wave);
  return range !== null && range.rangeDb < STEADY_DB;
}

interface LoudnessRange {
  readonly quietDb: number;
  readonly rangeDb: number;
}

/** An hour of peaks takes a while to sort, and each of its many pieces may ask. */
const knownRanges = new WeakMap<WaveformPeaks, LoudnessRange | null>();

/** From the quiet moments to the loud ones. */
function rangeOf(wave: WaveformPeaks): LoudnessRange | null {
  const known = knownRanges.get(wave);
  if (known !== undefined) return known;
  const sorted = Float64Array.from(wave.peaks).sort();
  const quietDb = toDb(percentile(sorted, 0.2) ?? 0);
  const usualDb = toDb(percentile(sorted, 0.98) ?? 0) - quietDb;
  // A few words in many minutes are less than that, but they last a second.
  const mostDb = toDb(sorted.at(-wave.peaksPerSec) ?? 0) - quietDb;
  const range = sorted.length > 0 ? { quietDb, rangeDb: Math.max(usualDb, mostDb) } : null;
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
