import { hann } from './gateMath';
import { RealFft } from './realFft';

/** Transforms frames that are faded in and out, so that their ends leave no trace in the spectrum. */
export class WindowedFft extends RealFft {
  readonly window: Float64Array;
  readonly #weighted: Float64Array;

  constructor(size: number) {
    super(size);
    this.window = hann(size);
    this.#weighted = new Float64Array(size);
  }

  override forward(frame: Float64Array, re: Float64Array, im: Float64Array): void {
    const weighted = this.#weighted;
    const window = this.window;
    for (let i = 0; i < weighted.length; i += 1) weighted[i] = (frame[i] as number) * (window[i] as number);
    super.forward(weighted, re, im);
  }
}
