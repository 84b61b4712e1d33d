import { LEAST_POWER, SAMPLE_RATE } from './gateMath';
import { LevelGroups } from './levelGroups';

const MIN_NOISE_FRAMES = 4;

/** The share of a file that is taken for nothing but noise: its quietest. */
export const QUIET_SHARE = 0.1;

/** Where voices are, in Hz. */
const VOICE_FROM_HZ = 100;
const VOICE_TO_HZ = 8000;

const BAND_BINS = 8;

/** A bin of even noise sways by 5.6 dB, whatever its colour, and one of a voice by 8 or more. */
const MAX_SWAY_DB = 7.2;

/** Standard deviations that the level of a noise's mean power lies above the mean of its levels. */
const MEAN_POWER_STD = 0.45;
/** A bin that sways more has held a tone for part of the time, and its noise lies below the mean. */
const TONE_SWAY_DB = 10;

/** How loud each bin is in frames of noise. */
export class NoiseStats {
  readonly sum: Float64Array;
  readonly sumSq: Float64Array;
  count = 0;

  constructor(bins: number) {
    this.sum = new Float64Array(bins);
    this.sumSq = new Float64Array(bins);
  }

  /** Takes the bins' levels in dB. */
  add(levels: Float64Array): void {
    const { sum, sumSq } = this;
    for (let bin = 0; bin < sum.length; bin += 1) {
      const db = levels[bin] as number;
      (sum[bin] as number) += db;
      (sumSq[bin] as number) += db * db;
    }
    this.count += 1;
  }

  merge(other: NoiseStats): void {
    for (let bin = 0; bin < this.sum.length; bin += 1) {
      (this.sum[bin] as number) += other.sum[bin] as number;
      (this.sumSq[bin] as number) += other.sumSq[bin] as number;
    }
    this.count += other.count;
  }

  /** By how much the levels of these bins sway, as standard deviation. */
  swayDb(from: number, to: number): number {
    let total = 0;
    for (let bin = from; bin < to; bin += 1) total += this.#deviationDb(bin);
    return total / (to - from);
  }

  /** The power of the noise in each bin, 0 when too little was heard. */
  noise(): Float64Array {
    return this.sum.map((sum, bin) =>
      this.count < MIN_NOISE_FRAMES
        ? 0
        : 10 ** ((sum / this.count + aboveMeanDb(this.#deviationDb(bin))) / 10),
    );
  }

  #deviationDb(bin: number): number {
    const mean = (this.sum[bin] as number) / this.count;
    return Math.sqrt(Math.max(0, (this.sumSq[bin] as number) / this.count - mean ** 2));
  }
}

/** How far the level of a bin's noise lies above the mean of its levels. */
function aboveMeanDb(deviationDb: number): number {
  const excessDb = Math.max(0, deviationDb - TONE_SWAY_DB);
  return Math.max(-deviationDb, MEAN_POWER_STD * (deviationDb - excessDb) - 3 * excessDb);
}

/**
 * Learns the noise of a whole file from its quiet moments. How loud a moment is says the mean of its bands' levels: it
 * hardly sways in noise of any colour, and rises with a tone and with the softest consonant, even over a loud rumble.
 */
export class QuietProfile {
  readonly #bins: number;
  readonly #from: number;
  readonly #to: number;
  readonly #levels: LevelGroups<NoiseStats>;

  constructor(bins: number) {
    const binAt = (hz: number) => Math.round((hz * (bins - 1) * 2) / SAMPLE_RATE);
    this.#bins = bins;
    this.#from = binAt(VOICE_FROM_HZ);
    this.#to = binAt(VOICE_TO_HZ);
    this.#levels = new LevelGroups(() => new NoiseStats(bins));
  }

  add(levels: Float64Array, powers: Float64Array): void {
    let sum = 0;
    for (let from = this.#from; from + BAND_BINS <= this.#to; from += BAND_BINS) {
      let power = 0;
      for (let bin = from; bin < from + BAND_BINS; bin += 1) power += powers[bin] as number;
      sum += 10 * Math.log10(power + LEAST_POWER);
    }
    this.#levels.groupFor((sum * BAND_BINS) / (this.#to - this.#from)).add(levels);
  }

  /** The power of the noise in each bin, 0 where there is none: the quietest moments of some files are words. */
  noise(): Float64Array {
    const quiet = new NoiseStats(this.#bins);
    for (const stats of this.#levels.quietest(QUIET_SHARE)) quiet.merge(stats);
    return quiet.swayDb(this.#from, this.#to) > MAX_SWAY_DB ? new Float64Array(this.#bins) : quiet.noise();
  }
}
