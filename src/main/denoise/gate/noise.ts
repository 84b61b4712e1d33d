import { LEAST_POWER } from './gateMath';
import { overBins } from './noiseBands';
import { MOMENT_HOP } from './noiseLevels';

/** The noise of one channel, which may swell and sink. */
export class Noise {
  /** The power in each bin, 0 throughout where no noise is heard alone. */
  readonly #powers: Float64Array;
  /** How much louder each band is, in dB, moment by moment; empty for a noise that stays the same. */
  readonly #levels: readonly Float64Array[];
  #moment = -1;
  #perPower: Float64Array;

  constructor(powers: Float64Array, levels: readonly Float64Array[] = []) {
    this.#powers = powers;
    this.#levels = levels;
    this.#perPower = powers.map((power) => 1 / Math.max(power, LEAST_POWER));
  }

  get isHeard(): boolean {
    return this.#powers.some((power) => power > 0);
  }

  /** One over the power in each bin, around this sample. */
  perPowerAt(sample: number): Float64Array {
    const moment = Math.min(this.#levels.length - 1, Math.max(0, Math.round(sample / MOMENT_HOP)));
    const levels = this.#levels[moment];
    if (levels && moment !== this.#moment) {
      const louderDb = overBins(levels);
      this.#perPower = this.#powers.map(
        (power, bin) => 1 / Math.max(power * 10 ** ((louderDb[bin] as number) / 10), LEAST_POWER),
      );
      this.#moment = moment;
    }
    return this.#perPower;
  }
}
