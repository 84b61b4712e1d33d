import { Framer } from './framer';
import { rmsOf, SAMPLE_RATE, SILENT_RMS } from './gateMath';
import { LevelGroups } from './levelGroups';
import { WindowedFft } from './windowedFft';

const HUM_FRAME = 16384;
const HUM_HOP = HUM_FRAME / 2;
/** Fewer samples than this tell nothing of tones. */
const MIN_PARTIAL = 4096;
const HUM_LOW_HZ = 40;
const HUM_HIGH_HZ = 1500;
const MAX_HUM_TONES = 8;
/** A deeper notch does the voice more harm than the last of the hum. */
const MAX_DEPTH_DB = 25;
const WANDER_DEPTH_DB = 10;
const WANDER_MAX_WIDTH_HZ = 20;
const SHARP_WIDTH_BINS = 3.5;
/** How far a tone stands above the noise around it, in dB; further when only few blocks were averaged. */
const HUM_MIN_PROMINENCE = 8;
const FEW_BLOCKS_EXTRA = 8;
/** Less than this may be the end of a word, and a wide notch is felt in the voice. */
const WANDER_MIN_PROMINENCE = 20;
/** The noise around a bin is measured this far to both sides, but for the nearest bins. */
const BASE_HALF = 16;
const BASE_GAP = 3;

/** The width of a peak is measured this far below its top. */
const WIDTH_FALL_DB = 10;
/** How wide a notch disturbs what lies beside it, however deep it is. */
const SKIRT_HZ = 0.75;

const BIN_HZ = SAMPLE_RATE / HUM_FRAME;

export interface HumTone {
  readonly hz: number;
  /** The width of the notch that takes the tone out. */
  readonly widthHz: number;
  readonly depthDb: number;
  readonly prominenceDb: number;
}

/** The mean spectrum of a file's quietest blocks, fine enough to tell tones a few hertz apart. */
export class HumProfile {
  readonly #blocks = new Framer(HUM_FRAME, HUM_HOP, (block) => this.#count(block, rmsOf(block)));
  readonly #fft = new WindowedFft(HUM_FRAME);
  readonly #re = new Float64Array(this.#fft.bins);
  readonly #im = new Float64Array(this.#fft.bins);
  readonly #levels = new LevelGroups(() => ({ count: 0, power: new Float64Array(this.#fft.bins) }));
  #isEmpty = true;

  push(samples: Float32Array): void {
    this.#blocks.push(samples);
  }

  /** A stretch shorter than one block counts as one, with silence after it. */
  finish(): void {
    const { waiting } = this.#blocks;
    if (!this.#isEmpty || waiting.length < MIN_PARTIAL) return;
    const block = new Float64Array(HUM_FRAME);
    block.set(waiting);
    this.#count(block, rmsOf(waiting));
  }

  /** Null when nothing but silence was heard. */
  spectrum(share: number): { power: Float64Array; blocks: number } | null {
    const power = new Float64Array(this.#fft.bins);
    let blocks = 0;
    for (const level of this.#levels.quietest(share)) {
      blocks += level.count;
      for (let bin = 0; bin < power.length; bin += 1) (power[bin] as number) += level.power[bin] as number;
    }
    return blocks === 0 ? null : { power: power.map((sum) => sum / blocks), blocks };
  }

  #count(block: Float64Array, rms: number): void {
    if (rms < SILENT_RMS) return;
    const level = this.#levels.groupFor(20 * Math.log10(rms));
    this.#isEmpty = false;
    this.#fft.forward(block, this.#re, this.#im);
    for (let bin = 0; bin < level.power.length; bin += 1) {
      (level.power[bin] as number) += (this.#re[bin] as number) ** 2 + (this.#im[bin] as number) ** 2;
    }
    level.count += 1;
  }
}

/** The tones in a mean spectrum, from the lowest up; `blocks` says how many were averaged. */
export function findHumTones(power: Float64Array, blocks: number): HumTone[] {
  const minProminenceDb = HUM_MIN_PROMINENCE + FEW_BLOCKS_EXTRA / Math.sqrt(blocks);
  const found = new Map<number, HumTone>();
  for (const peak of peaksOf(power)) {
    if (peak.prominenceDb < minProminenceDb || found.size === MAX_HUM_TONES) break;
    // A tone that wanders has several peaks.
    if ([...found.keys()].some((bin) => Math.abs(bin - peak.bin) <= BASE_GAP)) continue;
    const tone = toneAt(power, peak);
    if (tone) found.set(peak.bin, tone);
  }
  return [...found.values()].sort((a, b) => a.hz - b.hz);
}

/** The upper of the two middle values where there are two. */
function median(values: ArrayLike<number>): number {
  return Float64Array.from(values).sort()[values.length >> 1] ?? 0;
}

interface Peak {
  readonly bin: number;
  /** The power of the noise around it. */
  readonly base: number;
  readonly prominenceDb: number;
}

/** The most prominent first. */
function peaksOf(power: Float64Array): Peak[] {
  const peaks: Peak[] = [];
  for (let bin = Math.ceil(HUM_LOW_HZ / BIN_HZ); bin <= HUM_HIGH_HZ / BIN_HZ; bin += 1) {
    const top = power[bin] as number;
    if (top < (power[bin - 1] as number) || top <= (power[bin + 1] as number)) continue;
    const base = median([
      ...power.subarray(Math.max(0, bin - BASE_HALF), bin - BASE_GAP),
      ...power.subarray(bin + BASE_GAP + 1, bin + BASE_HALF + 1),
    ]);
    peaks.push({ bin, base, prominenceDb: toDb(top / Math.max(base, Number.MIN_VALUE)) });
  }
  return peaks.sort((a, b) => b.prominenceDb - a.prominenceDb);
}

/** Null where a notch would do more harm than the tone. */
function toneAt(power: Float64Array, { bin, base, prominenceDb }: Peak): HumTone | null {
  const tonePower = (offset: number) => Math.max(power[bin + offset] as number, base * 1.001) - base;
  const widthBins = slopeBins(tonePower, 1) + slopeBins(tonePower, -1);
  const hz = (bin + offCentre(tonePower)) * BIN_HZ;
  if (widthBins > SHARP_WIDTH_BINS) {
    if (prominenceDb < WANDER_MIN_PROMINENCE) return null;
    const widthHz = Math.min(WANDER_MAX_WIDTH_HZ, widthBins * BIN_HZ);
    return { hz, widthHz, depthDb: WANDER_DEPTH_DB, prominenceDb };
  }
  const depthDb = Math.min(MAX_DEPTH_DB, prominenceDb);
  return { hz, widthHz: SKIRT_HZ * 10 ** (-depthDb / 40), depthDb, prominenceDb };
}

/** How far the peak's side reaches until it has fallen by 10 dB. */
function slopeBins(tonePower: (offset: number) => number, side: 1 | -1): number {
  const fallDb = (bins: number) => toDb(tonePower(0) / tonePower(side * bins));
  let bins = 1;
  while (fallDb(bins) < WIDTH_FALL_DB && bins < BASE_HALF) bins += 1;
  const inner = fallDb(bins - 1);
  return bins - 1 + (WIDTH_FALL_DB - inner) / (fallDb(bins) - inner);
}

/** Where a steady tone lies between its bins, told from the larger neighbour: the window's shape is known. */
function offCentre(tonePower: (offset: number) => number): number {
  const side = tonePower(1) > tonePower(-1) ? 1 : -1;
  const ratio = Math.sqrt(tonePower(side) / tonePower(0));
  return (side * (2 * ratio - 1)) / (1 + ratio);
}

function toDb(powerRatio: number): number {
  return 10 * Math.log10(powerRatio);
}
