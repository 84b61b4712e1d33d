// Where a file holds nothing but noise.

import { isSteady, quietThreshold } from '../sound/peakMath';
import { levelPowers } from '../spectrum/levels';
import { clipEndSec, sourceTimeAt } from '../speed/clipTime';
import { AUTO_PRINT_SEC, MAX_PRINT_SEC, MIN_PRINT_SEC, type NoisePrint } from '../types/denoise';
import type { SpectrumLevels, WaveformPeaks } from '../types/media';
import type { Clip } from '../types/project';

/** Quieter moments are gaps of nothing, not noise. */
const SILENT_PEAK = 1e-4;
const MAX_SILENT_SHARE = 1 / 4;
const STEP_SEC = 0.05;
const HAIR_SEC = 1e-6;

/** The part of the file that plays between two timeline times, or why it is no noise print. */
export function printFromRange(clip: Clip, startSec: number, endSec: number): NoisePrint | string {
  const isInside = startSec >= clip.timelineStartSec - HAIR_SEC && endSec <= clipEndSec(clip) + HAIR_SEC;
  if (!isInside) return 'the flagged area is not inside this clip';
  const sourceSecs = [sourceTimeAt(clip, startSec), sourceTimeAt(clip, endSec)];
  const from = Math.min(...sourceSecs);
  const to = Math.min(Math.max(...sourceSecs), from + MAX_PRINT_SEC);
  if (to - from < MIN_PRINT_SEC - HAIR_SEC) return `the flagged area is shorter than ${MIN_PRINT_SEC} s`;
  return { startSec: toMs(from), endSec: toMs(to) };
}

/**
 * The quietest stretch of this length between two source times; null when nothing there is quiet. Digital silence
 * doesn't count.
 */
export function pickNoisePrint(
  wave: WaveformPeaks,
  fromSec: number,
  toSec: number,
  lengthSec = AUTO_PRINT_SEC,
): NoisePrint | null {
  const { peaks, peaksPerSec } = wave;
  const first = Math.max(0, Math.floor(fromSec * peaksPerSec));
  const last = Math.min(peaks.length, Math.floor(toSec * peaksPerSec));
  const length = Math.max(1, Math.round(lengthSec * peaksPerSec));
  const step = Math.max(1, Math.round(STEP_SEC * peaksPerSec));
  // A file that is nothing but noise has no louder moments to tell it from.
  const limit = isSteady(wave) ? Infinity : quietThreshold(wave);
  let best: { readonly start: number; readonly loudest: number } | null = null;
  for (let start = first; start + length <= last; start += step) {
    const stretch = peaks.slice(start, start + length);
    const loudest = Math.max(...stretch);
    const silent = stretch.filter((peak) => peak < SILENT_PEAK).length;
    if (loudest >= limit || silent > length * MAX_SILENT_SHARE) continue;
    if (!best || loudest < best.loudest) best = { start, loudest };
  }
  if (!best) return null;
  return { startSec: toMs(best.start / peaksPerSec), endSec: toMs((best.start + length) / peaksPerSec) };
}

/** How loud a file is from moment to moment, finer than its waveform: that knows no noise below 0.1 % of full scale. */
export function loudnessOf({ levels, bands, colsPerSec, floorDb }: SpectrumLevels): WaveformPeaks {
  const powers = levelPowers(floorDb);
  const peaks = Array.from({ length: levels.length / bands }, (_, col) => {
    let power = 0;
    for (let at = col * bands; at < (col + 1) * bands; at += 1) {
      power += powers[levels[at] as number] as number;
    }
    return Math.sqrt(power);
  });
  return { peaksPerSec: colsPerSec, peaks };
}

function toMs(sec: number): number {
  return Math.round(sec * 1000) / 1000;
}
