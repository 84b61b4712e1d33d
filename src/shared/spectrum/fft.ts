/** The discrete Fourier transform of a power of two of complex points, in place and unscaled. */
export class Fft {
  /**
   * Turns sampled values into frequency bins, overwriting the two arrays that hold the real and
   * imaginary parts. The constructor works out the tables of turns and of swapped places once;
   * transforms only read them, so one instance serves any number of calls. Each call first
   * reorders the points, then joins short transforms into ones four times as long until a single
   * one spans the whole size. Both arrays need at least that many entries, as missing ones would
   * turn the results into NaN.
   */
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
    this.#cos = Float64Array.from({ length: size }, (_, k) => Math.cos((-2 * Math.PI * k) / size));
    this.#sin = Float64Array.from({ length: size }, (_, k) => Math.sin((-2 * Math.PI * k) / size));
    this.#reversed = new Uint32Array(size);
    for (let i = 1; i < size; i += 1) {
      // Builds on the entry for half the index: with size 8, entry 3 takes entry 1, which is 4,
      // halves it to 2 and adds 4 for the odd bit, giving 6.
      this.#reversed[i] = ((this.#reversed[i >> 1] ?? 0) >> 1) | (i & 1 ? size >> 1 : 0);
    }
  }

  transform(re: Float64Array, im: Float64Array): void {
    this.#reorder(re, im);
    let span = 1;
    // Joining by fours alone reaches only powers of four. 2048 is 2 · 4^5, so pairs come first,
    // then spans 2, 8, 32, 128 and 512.
    if (Math.log2(this.#size) % 2 === 1) {
      this.#joinPairs(re, im);
      span = 2;
    }
    for (; span < this.#size; span *= 4) this.#joinFours(re, im, span);
  }

  /** The first step by itself, in which nothing is turned. */
  #joinPairs(re: Float64Array, im: Float64Array): void {
    for (let a = 0; a < this.#size; a += 2) {
      const reA = re[a] as number;
      const imA = im[a] as number;
      const reB = re[a + 1] as number;
      const imB = im[a + 1] as number;
      re[a] = reA + reB;
      im[a] = imA + imB;
      re[a + 1] = reA - reB;
      im[a + 1] = imA - imB;
    }
  }

  /** Two steps in one, which saves a quarter of the arithmetic and half of the way to memory and back. */
  #joinFours(re: Float64Array, im: Float64Array, span: number): void {
    const size = this.#size;
    const cosines = this.#cos;
    const sines = this.#sin;
    const step = size / 4 / span;
    for (let k = 0; k < span; k += 1) {
      const cos1 = cosines[k * step] as number;
      const sin1 = sines[k * step] as number;
      // The bit-reversed order puts the points with remainder 2 by four in the second block and
      // those with remainder 1 in the third, so b takes the double angle and c the single one.
      const cos2 = cosines[2 * k * step] as number;
      const sin2 = sines[2 * k * step] as number;
      const cos3 = cosines[3 * k * step] as number;
      const sin3 = sines[3 * k * step] as number;
      for (let a = k; a < size; a += 4 * span) {
        const b = a + span;
        const c = b + span;
        const d = c + span;
        const reA = re[a] as number;
        const imA = im[a] as number;
        const reB = (re[b] as number) * cos2 - (im[b] as number) * sin2;
        const imB = (re[b] as number) * sin2 + (im[b] as number) * cos2;
        const reC = (re[c] as number) * cos1 - (im[c] as number) * sin1;
        const imC = (re[c] as number) * sin1 + (im[c] as number) * cos1;
        const reD = (re[d] as number) * cos3 - (im[d] as number) * sin3;
        const imD = (re[d] as number) * sin3 + (im[d] as number) * cos3;
        const reAPlusB = reA + reB;
        const imAPlusB = imA + imB;
        const reAMinusB = reA - reB;
        const imAMinusB = imA - imB;
        const reCPlusD = reC + reD;
        const imCPlusD = imC + imD;
        const reCMinusD = reC - reD;
        const imCMinusD = imC - imD;
        re[a] = reAPlusB + reCPlusD;
        im[a] = imAPlusB + imCPlusD;
        // Multiplying C − D by −i swaps its parts and flips one sign, so no real multiplication is
        // needed; d takes +i instead.
        re[b] = reAMinusB + imCMinusD;
        im[b] = imAMinusB - reCMinusD;
        re[c] = reAPlusB - reCPlusD;
        im[c] = imAPlusB - imCPlusD;
        re[d] = reAMinusB - imCMinusD;
        im[d] = imAMinusB + reCMinusD;
      }
    }
  }

  #reorder(re: Float64Array, im: Float64Array): void {
    for (let i = 0; i < this.#size; i += 1) {
      const j = this.#reversed[i] as number;
      // Swaps each pair once; a second swap from the other side would undo it.
      if (j <= i) continue;
      const reI = re[i] as number;
      const imI = im[i] as number;
      re[i] = re[j] as number;
      im[i] = im[j] as number;
      re[j] = reI;
      im[j] = imI;
    }
  }
}
