/** How far a bin's neighbourhood reaches to both sides: so many bins, and higher up this share of the frequency. */
const MIN_REACH = 8;
const REACH_SHARE = 1 / 20;
/** The most that one bin counts for in its neighbourhood, in noise powers. */
const MAX_RISE = 4;
/** By how much a neighbourhood of one bin would sway where there is only noise. A larger one is steadier. */
const SWAY = 1.5;
/** From the first trace of sound in the noise to nothing but sound. */
const RISE = 0.6;

/**
 * Tells for each bin of a frame how much sound there is around it: 0 or less where there is only noise, 1 or more
 * where there is hardly any. One bin of noise is often many times as strong as usual, and one of a soft consonant
 * hardly stronger; only together do they tell.
 */
export class SoundMeter {
  readonly #perNoise: Float64Array;
  /** For each bin the sum of all those below it. */
  readonly #sums: Float64Array;

  /** Takes one over the power of the noise in each bin. */
  constructor(perNoise: Float64Array) {
    this.#perNoise = perNoise;
    this.#sums = new Float64Array(perNoise.length + 1);
  }

  measure(re: Float64Array, im: Float64Array, sound: Float64Array): void {
    const sums = this.#sums;
    const bins = sound.length;
    for (let bin = 0; bin < bins; bin += 1) {
      const power = (re[bin] as number) ** 2 + (im[bin] as number) ** 2;
      sums[bin + 1] = (sums[bin] as number) + Math.min(MAX_RISE, power * (this.#perNoise[bin] as number));
    }
    for (let bin = 0; bin < bins; bin += 1) {
      const reach = Math.max(MIN_REACH, Math.round(bin * REACH_SHARE));
      const width = 2 * reach + 1;
      const from = Math.max(0, Math.min(bin - reach, bins - width));
      const mean = ((sums[from + width] as number) - (sums[from] as number)) / width;
      sound[bin] = (mean - 1 - SWAY / Math.sqrt(width)) / RISE;
    }
  }
}
