// How a file's noise swells and sinks, such as that of traffic, told from its spectrum.

import { bandEdgeHz, SPECTRUM_FFT_SIZE, SPECTRUM_SAMPLE_RATE } from '../spectrum/levels';
import type { SpectrumLevels } from '../types/media';
import { type BandOverTime, noiseOverTime } from './noiseOverTime';
import { percentile } from './peakMath';

const MOMENT_SEC = 0.2;
/** So many neighbouring bands are taken together. */
const GROUP = 12;

/** A band that is as soft is silent. */
const SILENT_DB = -72;
/** By how much a band as wide as one bin sways in noise, in dB. Wider ones sway less. */
const SWAY_DB = 5.25;
const STEADINESS = 0.4;
/** The shares of it by which the bands of noise sway: with tones it is less, and with a voice more. */
const MIN_SWAY = 0.75;
const MAX_SWAY = 1.15;

/** Powers of e are worked out faster than those of ten. */
const NEPERS_PER_DB = Math.LN10 / 10;

/** Bands that lie side by side. */
export interface BandRange {
  readonly firstBand: number;
  readonly endBand: number;
}

/** What the levels of each band, and their squares, sum up to in a moment. */
interface LevelSums {
  readonly sums: Float64Array;
  readonly squares: Float64Array;
}

export interface NoiseSwell {
  /** The share of the file in which there is nothing but noise or silence. */
  readonly aloneShare: number;
  /** Together they are all that was listened to. */
  readonly groups: readonly SwellingBands[];
}

export interface SwellingBands extends BandRange {
  /** How many times its usual power the noise has in every column. */
  readonly swells: Float64Array;
}

/** Listens to these bands. */
export function noiseSwell(spectrum: SpectrumLevels, bands: BandRange): NoiseSwell {
  const length = spectrum.levels.length / spectrum.bands;
  const columns = Math.round(MOMENT_SEC * spectrum.colsPerSec);
  const groups = groupsOf(bands);
  const alone = noiseAlone(spectrum, bands, groups, columns);
  const aloneCount = alone[0]?.reduce((count, db) => (Number.isNaN(db) ? count : count + 1), 0) ?? 0;
  if (aloneCount === 0) {
    return { aloneShare: 0, groups: [{ ...bands, swells: new Float64Array(length).fill(1) }] };
  }
  return {
    aloneShare: aloneCount / (alone[0] as BandOverTime).length,
    groups: groups.map((group, i) => {
      const own = alone[i] as BandOverTime;
      // What isn't known is sorted to the end.
      const usualDb = percentile(own.toSorted().subarray(0, aloneCount), 0.5) as number;
      return { ...group, swells: inEveryColumn(noiseOverTime(own, MOMENT_SEC), usualDb, columns, length) };
    }),
  };
}

function groupsOf({ firstBand, endBand }: BandRange): BandRange[] {
  const groups: BandRange[] = [];
  for (let first = firstBand; first < endBand; ) {
    const end = Math.min(endBand, first - (first % GROUP) + GROUP);
    groups.push({ firstBand: first, endBand: end });
    first = end;
  }
  return groups;
}

/** From each moment to the next the noise swells or sinks evenly. */
function inEveryColumn(noise: BandOverTime, usualDb: number, columns: number, length: number): Float64Array {
  const swells = new Float64Array(length);
  for (let at = 0; at < noise.length; at += 1) {
    const db = noise[at] as number;
    const isLast = at === noise.length - 1;
    const growthDb = isLast ? 0 : ((noise[at + 1] as number) - db) / columns;
    const growth = Math.exp(growthDb * NEPERS_PER_DB);
    let swell = Math.exp((db - usualDb) * NEPERS_PER_DB);
    const end = isLast ? length : (at + 1) * columns;
    for (let column = at * columns; column < end; column += 1) {
      swells[column] = swell;
      swell *= growth;
    }
  }
  return swells;
}

/** The level of each group of bands, known in the moments in which there is nothing but noise or silence. */
function noiseAlone(
  spectrum: SpectrumLevels,
  bands: BandRange,
  groups: readonly BandRange[],
  columns: number,
): BandOverTime[] {
  const { bands: allBands, floorDb } = spectrum;
  const dbPerLevel = -floorDb / 255;
  const sways = Float64Array.from({ length: allBands }, (_, band) => swayOfNoise(spectrum, band));
  const count = Math.floor(spectrum.levels.length / allBands / columns);
  const alone = groups.map(() => new Float64Array(count).fill(Number.NaN));
  const levels = new Float64Array(groups.length);
  const noSums = () => ({ sums: new Float64Array(allBands), squares: new Float64Array(allBands) });
  let [before, now] = [noSums(), noSums()];
  for (let moment = 0; moment < count; moment += 1) {
    [before, now] = [now, before];
    sumUp(spectrum, bands, moment * columns, columns, now);
    let sway = 0;
    let audible = 0;
    for (let group = 0; group < groups.length; group += 1) {
      const { firstBand, endBand } = groups[group] as BandRange;
      let sumDb = 0;
      for (let band = firstBand; band < endBand; band += 1) {
        const mean = ((before.sums[band] as number) + (now.sums[band] as number)) / (2 * columns);
        const square = ((before.squares[band] as number) + (now.squares[band] as number)) / (2 * columns);
        const db = floorDb + mean * dbPerLevel;
        sumDb += Math.max(SILENT_DB, db);
        if (db < SILENT_DB) continue;
        sway += (dbPerLevel * Math.sqrt(square - mean * mean)) / (sways[band] as number);
        audible += 1;
      }
      levels[group] = sumDb / (endBand - firstBand);
    }
    const isNoise = audible === 0 || (sway >= MIN_SWAY * audible && sway <= MAX_SWAY * audible);
    if (moment === 0 || !isNoise) continue;
    for (const [group, ofGroup] of alone.entries()) ofGroup[moment] = levels[group] as number;
  }
  return alone;
}

function sumUp(
  { levels, bands }: SpectrumLevels,
  { firstBand, endBand }: BandRange,
  firstColumn: number,
  columns: number,
  { sums, squares }: LevelSums,
): void {
  const end = (firstColumn + columns) * bands;
  for (let band = firstBand; band < endBand; band += 1) {
    let sum = 0;
    let square = 0;
    for (let at = firstColumn * bands + band; at < end; at += bands) {
      const level = levels[at] as number;
      sum += level;
      square += level * level;
    }
    sums[band] = sum;
    squares[band] = square;
  }
}

function swayOfNoise({ bands, minHz, maxHz }: SpectrumLevels, band: number): number {
  const edgeHz = (at: number) => bandEdgeHz(at, bands, minHz, maxHz);
  const bins = ((edgeHz(band + 1) - edgeHz(band)) * SPECTRUM_FFT_SIZE) / SPECTRUM_SAMPLE_RATE;
  return SWAY_DB / Math.max(1, bins) ** STEADINESS;
}
