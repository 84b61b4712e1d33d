import { thresholdsFrom } from './gateMath';
import { LevelGroups } from './levelGroups';

/** The share of a file that is taken for nothing but noise: its quietest. */
export const QUIET_SHARE = 0.1;
const MIN_NOISE_FRAMES = 4;

/** How loud each bin is in frames of noise. */
export class NoiseStats {
  readonly sum: Float64Array;
  readonly sumSq: Float64Array;
  count = 0;

  constructor(bins: number) {
    this.sum = new Float64Array(bins);
    this.sumSq = new Float64Array(bins);
  }

  add(re: Float64Array, im: Float64Array): void {
    const { sum, sumSq } = this;
    for (let bin = 0; bin < sum.length; bin += 1) {
      const db = 10 * Math.log10((re[bin] as number) ** 2 + (im[bin] as number) ** 2 + 1e-20);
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

  /** The power above which each bin holds more than noise; null when too little was heard. */
  thresholds(): Float64Array | null {
    return this.count < MIN_NOISE_FRAMES ? null : thresholdsFrom(this.sum, this.sumSq, this.count);
  }
}

/** Learns the noise of a whole file from its quietest frames. */
export class QuietProfile {
  readonly #bins: number;
  readonly #levels: LevelGroups<NoiseStats>;

  constructor(bins: number) {
    this.#bins = bins;
    this.#levels = new LevelGroups(() => new NoiseStats(bins));
  }

  add(rms: number, re: Float64Array, im: Float64Array): void {
    this.#levels.groupFor(rms)?.add(re, im);
  }

  quietest(share = QUIET_SHARE): NoiseStats {
    const found = new NoiseStats(this.#bins);
    for (const stats of this.#levels.quietest(share, MIN_NOISE_FRAMES)) found.merge(stats);
    return found;
  }
}
