// How a file's noise swells and sinks, such as that of traffic, told from its spectrum.

import { bandEdgeHz } from '../spectrum/levels';
import type { SpectrumLevels } from '../types/media';
import { type Levels, medians, noiseOverTime } from './noiseOverTime';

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

/** What a band sums up to in a moment. */
interface BandSums {
  readonly sum: Float64Array;
  readonly sumSq: Float64Array;
}

export interface NoiseSwell {
  /** The share of the file in which there is nothing but noise or silence. */
  readonly aloneShare: number;
  /** Of a band: how many times its usual power the noise has in every column. */
  readonly swellsOf: (band: number) => Float64Array;
}

/** Listens to these bands. */
export function noiseSwell(spectrum: SpectrumLevels, binHz: number, bands: readonly number[]): NoiseSwell {
  const length = spectrum.levels.length / spectrum.bands;
  const columns = Math.round(MOMENT_SEC * spectrum.colsPerSec);
  const count = Math.floor(length / columns);
  const sums = Array.from({ length: count }, (_, at) => sumsOf(spectrum, bands, at * columns, columns));
  const sways = bands.map((band) => swayOfNoise(spectrum, binHz, band));
  const alone = sums.map((now, at) => {
    const before = sums[at - 1];
    return before && noiseIn(before, now, 2 * columns, bands, sways);
  });
  if (alone.every((levels) => levels === undefined)) {
    const even = new Float64Array(length).fill(1);
    return { aloneShare: 0, swellsOf: () => even };
  }
  const noise = noiseOverTime(alone, MOMENT_SEC) as Levels[];
  const swells = Array.from(medians(alone), (usualDb, group) =>
    new Float64Array(length).map((_, column) => {
      const at = Math.min(count - 1, column / columns);
      const [before, after] = [noise[Math.floor(at)]?.[group], noise[Math.ceil(at)]?.[group]] as [
        number,
        number,
      ];
      return 10 ** ((before + (at % 1) * (after - before) - usualDb) / 10);
    }),
  );
  return {
    aloneShare: alone.filter((levels) => levels !== undefined).length / alone.length,
    swellsOf: (band) => swells[Math.floor(band / GROUP)] as Float64Array,
  };
}

function sumsOf(
  { levels, bands: allBands, floorDb }: SpectrumLevels,
  bands: readonly number[],
  from: number,
  columns: number,
): BandSums {
  const sum = new Float64Array(bands.length);
  const sumSq = new Float64Array(bands.length);
  for (let column = from; column < from + columns; column += 1) {
    for (let i = 0; i < bands.length; i += 1) {
      const db = (1 - (levels[column * allBands + (bands[i] as number)] as number) / 255) * floorDb;
      (sum[i] as number) += db;
      (sumSq[i] as number) += db * db;
    }
  }
  return { sum, sumSq };
}

function swayOfNoise({ bands, minHz, maxHz }: SpectrumLevels, binHz: number, band: number): number {
  const edgeHz = (at: number) => bandEdgeHz(at, bands, minHz, maxHz);
  const bins = (edgeHz(band + 1) - edgeHz(band)) / binHz;
  return SWAY_DB / Math.max(1, bins) ** STEADINESS;
}

/** The level of each group of bands, when there is nothing but noise or silence. */
function noiseIn(
  before: BandSums,
  now: BandSums,
  columns: number,
  bands: readonly number[],
  sways: readonly number[],
): Levels | undefined {
  const groups = Math.floor((bands.at(-1) as number) / GROUP) + 1;
  const levels = new Float64Array(groups);
  const counts = new Float64Array(groups);
  let sway = 0;
  let audible = 0;
  for (const [i, band] of bands.entries()) {
    const mean = ((before.sum[i] as number) + (now.sum[i] as number)) / columns;
    const variance = ((before.sumSq[i] as number) + (now.sumSq[i] as number)) / columns - mean ** 2;
    const group = Math.floor(band / GROUP);
    (levels[group] as number) += Math.max(SILENT_DB, mean);
    (counts[group] as number) += 1;
    if (mean < SILENT_DB) continue;
    sway += Math.sqrt(Math.max(0, variance)) / (sways[i] as number);
    audible += 1;
  }
  if (audible > 0 && (sway < MIN_SWAY * audible || sway > MAX_SWAY * audible)) return undefined;
  return levels.map((sum, group) => sum / Math.max(1, counts[group] as number));
}
