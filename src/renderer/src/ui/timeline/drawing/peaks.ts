import type { WaveformPeaks } from '#shared/types/media';

/** Peaks of a file, and the highest of every 8, 64, 512 and so on, so that any stretch is read in a few steps. */
export type PeakLevels = readonly Float32Array[];

const FACTOR = 8;
const levelsByWave = new WeakMap<WaveformPeaks, PeakLevels>();

export function peakLevels(wave: WaveformPeaks): PeakLevels {
  let levels = levelsByWave.get(wave);
  if (!levels) {
    levels = buildLevels(Float32Array.from(wave.peaks));
    levelsByWave.set(wave, levels);
  }
  return levels;
}

function buildLevels(finest: Float32Array): PeakLevels {
  const levels = [finest];
  for (let finer = finest; finer.length > FACTOR; ) {
    const coarser = new Float32Array(Math.ceil(finer.length / FACTOR));
    for (const [at, peak] of finer.entries()) {
      const block = Math.floor(at / FACTOR);
      if (peak > (coarser[block] as number)) coarser[block] = peak;
    }
    levels.push(coarser);
    finer = coarser;
  }
  return levels;
}

/** The highest peak from the first index to the last; 0 outside the file. */
export function highestPeak(levels: PeakLevels, firstIndex: number, lastIndex: number): number {
  let highest = 0;
  let first = Math.max(0, firstIndex);
  let last = Math.min((levels[0] as Float32Array).length - 1, lastIndex);
  for (const peaks of levels) {
    const isCoarseEnough = last - first < 2 * FACTOR;
    // What does not fill a block of the next level is read here.
    while (first <= last && (isCoarseEnough || first % FACTOR !== 0)) {
      highest = Math.max(highest, peaks[first++] as number);
    }
    while (first <= last && last % FACTOR !== FACTOR - 1) {
      highest = Math.max(highest, peaks[last--] as number);
    }
    if (first > last) break;
    first /= FACTOR;
    last = (last + 1) / FACTOR - 1;
  }
  return highest;
}
