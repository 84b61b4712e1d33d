/** The discrete Fourier transform of a power of two of complex points, in place and unscaled. */
export class Fft {
  readonly #size: number;
  readonly #cos: Float64Array;
  readonly #sin: Float64Array;
  /** Where each point goes before the first step: its index with the bits in reverse order. */
  readonly #reversed: Uint32Array;

  constructor(size: number) {
    const bits = Math.log2(size);
    if (size < 2 || !Number.isInteger(bits)) {
      throw new Error(`FFT size must be a power of two, not ${size}`);
    }
    this.#size = size;
    this.#cos = Float64Array.from({ length: size / 2 }, (_, k) => Math.cos((-2 * Math.PI * k) / size));
    this.#sin = Float64Array.from({ length: size / 2 }, (_, k) => Math.sin((-2 * Math.PI * k) / size));
    this.#reversed = new Uint32Array(size);
    for (let i = 1; i < size; i += 1) {
      this.#reversed[i] = ((this.#reversed[i >> 1] ?? 0) >> 1) | (i & 1 ? size >> 1 : 0);
    }
  }

  transform(re: Float64Array, im: Float64Array): void {
    this.#reorder(re, im);
    const size = this.#size;
    const cosines = this.#cos;
    const sines = this.#sin;
    for (let half = 1; half < size; half *= 2) {
      const step = size / 2 / half;
      for (let k = 0; k < half; k += 1) {
        const cos = cosines[k * step] as number;
        const sin = sines[k * step] as number;
        for (let a = k; a < size; a += 2 * half) {
          const b = a + half;
          const reA = re[a] as number;
          const imA = im[a] as number;
          const reB = re[b] as number;
          const imB = im[b] as number;
          const turnedRe = reB * cos - imB * sin;
          const turnedIm = reB * sin + imB * cos;
          re[a] = reA + turnedRe;
          im[a] = imA + turnedIm;
          re[b] = reA - turnedRe;
          im[b] = imA - turnedIm;
        }
      }
    }
  }

  #reorder(re: Float64Array, im: Float64Array): void {
    for (let i = 0; i < this.#size; i += 1) {
      const j = this.#reversed[i] as number;
      if (j <= i) continue;
      [re[i], re[j]] = [re[j] as number, re[i] as number];
      [im[i], im[j]] = [im[j] as number, im[i] as number];
    }
  }
}
