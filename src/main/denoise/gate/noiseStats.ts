const MIN_NOISE_FRAMES = 4;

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

  /** Takes what others have heard, turned down by so many dB in each bin. */
  merge(other: NoiseStats, lessDb?: Float64Array): void {
    for (let bin = 0; bin < this.sum.length; bin += 1) {
      const less = lessDb?.[bin] ?? 0;
      const sum = other.sum[bin] as number;
      (this.sum[bin] as number) += sum - other.count * less;
      (this.sumSq[bin] as number) += (other.sumSq[bin] as number) - 2 * less * sum + other.count * less ** 2;
    }
    this.count += other.count;
  }

  /** The mean level of each bin. */
  levels(): Float64Array {
    return this.sum.map((sum) => sum / this.count);
  }

  /** By how much the level of each bin sways, as standard deviation. */
  sways(): Float64Array {
    return this.sum.map((_, bin) => this.#deviationDb(bin));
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
