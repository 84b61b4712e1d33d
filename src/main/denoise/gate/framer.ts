/** Cuts samples into frames that overlap. A frame may only be read during the call. */
export class Framer {
  readonly #onFrame: (frame: Float64Array) => void;
  readonly #frame: Float64Array;
  /** From the start of one frame to the next. */
  readonly #hop: number;
  #fill: number;

  /** `silence`: so many zeros before the first sample. */
  constructor(size: number, hop: number, onFrame: (frame: Float64Array) => void, silence = 0) {
    this.#frame = new Float64Array(size);
    this.#hop = hop;
    this.#onFrame = onFrame;
    this.#fill = silence;
  }

  /** The samples that wait for their frame to be full. */
  get waiting(): Float64Array {
    return this.#frame.subarray(0, this.#fill);
  }

  push(samples: Float32Array): void {
    let from = 0;
    while (from < samples.length) {
      const to = Math.min(samples.length, from + this.#frame.length - this.#fill);
      this.#frame.set(samples.subarray(from, to), this.#fill);
      this.#fill += to - from;
      from = to;
      if (this.#fill === this.#frame.length) this.#handOn();
    }
  }

  /** Hands on one more frame, with silence after the last samples. */
  fillUp(): void {
    this.#frame.fill(0, this.#fill);
    this.#handOn();
  }

  #handOn(): void {
    this.#onFrame(this.#frame);
    this.#frame.copyWithin(0, this.#hop);
    this.#fill = this.#frame.length - this.#hop;
  }
}
