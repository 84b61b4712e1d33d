/*
 * Splits real samples into even and odd ones, runs them through a complex transform as its real
 * and imaginary parts, and works out the bins from pairs of the points that come back. The inverse
 * undoes this pairing before it transforms. Both directions work in the same two scratch arrays,
 * whose contents mean nothing between calls. The caller's input is only read, and results go into
 * arrays the caller supplies.
 */
import { Fft } from '#shared/spectrum/fft';

/**
 * The Fourier transform of real samples, unscaled, and its exact inverse. Two neighbouring samples go in as one
 * complex point, so that half the size does.
 */
export class RealFft {
  /** From 0 up to half the sample rate. */
  readonly bins: number;
  readonly #half: number;
  readonly #fft: Fft;
  readonly #cos: Float64Array;
  readonly #sin: Float64Array;
  readonly #even: Float64Array;
  readonly #odd: Float64Array;

  constructor(size: number) {
    if (size < 4 || !Number.isInteger(Math.log2(size))) {
      throw new Error(`RealFft: size ${size} is not a power of two`);
    }
    const half = size / 2;
    this.#half = half;
    this.bins = half + 1;
    this.#fft = new Fft(half);
    // One angle per bin, from 0 to half a circle: the odd samples start one sample later, and
    // their spectrum has to be turned by that much.
    this.#cos = new Float64Array(this.bins).map((_, k) => Math.cos((2 * Math.PI * k) / size));
    this.#sin = new Float64Array(this.bins).map((_, k) => Math.sin((2 * Math.PI * k) / size));
    this.#even = new Float64Array(half);
    this.#odd = new Float64Array(half);
  }

  forward(samples: Float64Array, re: Float64Array, im: Float64Array): void {
    const half = this.#half;
    const even = this.#even;
    const odd = this.#odd;
    for (let i = 0; i < half; i += 1) {
      even[i] = samples[2 * i] as number;
      odd[i] = samples[2 * i + 1] as number;
    }
    this.#fft.transform(even, odd);

    // The first point holds the sum of the even samples and that of the odd ones. Added they give
    // bin 0, subtracted the highest bin: samples 1, 2, 3, 4 have sums 4 and 6, so 10 and -2.
    const first = even[0] as number;
    const firstOdd = odd[0] as number;
    re[0] = first + firstOdd;
    im[0] = 0;
    re[half] = first - firstOdd;
    im[half] = 0;
    // Bins k and half - k come out of the same two points.
    for (let k = 1; k <= half / 2; k += 1) {
      // At k = half / 2 both are the same bin, and the two writes below agree.
      const mirror = half - k;
      const evenRe = ((even[k] as number) + (even[mirror] as number)) / 2;
      const evenIm = ((odd[k] as number) - (odd[mirror] as number)) / 2;
      const oddRe = ((odd[k] as number) + (odd[mirror] as number)) / 2;
      const oddIm = ((even[mirror] as number) - (even[k] as number)) / 2;
      const cos = this.#cos[k] as number;
      const sin = this.#sin[k] as number;
      const turnedRe = oddRe * cos + oddIm * sin;
      const turnedIm = oddIm * cos - oddRe * sin;
      re[k] = evenRe + turnedRe;
      im[k] = evenIm + turnedIm;
      re[mirror] = evenRe - turnedRe;
      im[mirror] = turnedIm - evenIm;
    }
  }

  inverse(re: Float64Array, im: Float64Array, samples: Float64Array): void {
    const half = this.#half;
    const even = this.#even;
    const odd = this.#odd;
    for (let k = 0; k < half; k += 1) {
      const mirror = half - k;
      const evenRe = (re[k] as number) + (re[mirror] as number);
      const evenIm = (im[k] as number) - (im[mirror] as number);
      const turnedRe = (re[k] as number) - (re[mirror] as number);
      const turnedIm = (im[k] as number) + (im[mirror] as number);
      const cos = this.#cos[k] as number;
      const sin = this.#sin[k] as number;
      even[k] = evenRe - (turnedIm * cos + turnedRe * sin);
      odd[k] = evenIm + (turnedRe * cos - turnedIm * sin);
    }
    // With its two halves exchanged the forward transform runs backwards.
    this.#fft.transform(odd, even);
    // This is 1 / size: a half for the sums left undivided above, and 1 / half for the unscaled
    // transform.
    const scale = 1 / (2 * half);
    for (let i = 0; i < half; i += 1) {
      samples[2 * i] = (even[i] as number) * scale;
      samples[2 * i + 1] = (odd[i] as number) * scale;
    }
  }
}
