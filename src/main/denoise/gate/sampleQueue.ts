/** Samples that wait for their turn. */
export class SampleQueue {
  #samples = new Float32Array(65536);
  #first = 0;
  size = 0;

  put(samples: Float32Array): void {
    const needed = this.size + samples.length;
    // With no room behind the waiting samples they move to the front, of an array at least twice
    // as large if this one is too small.
    if (this.#first + needed > this.#samples.length) {
      const waiting = this.#samples.subarray(this.#first, this.#first + this.size);
      if (needed > this.#samples.length) {
        this.#samples = new Float32Array(Math.max(needed, 2 * this.#samples.length));
      }
      this.#samples.set(waiting);
      this.#first = 0;
    }
    this.#samples.set(samples, this.#first + this.size);
    this.size = needed;
  }

  /** The next samples, or all there are when fewer. */
  take(count: number): Float32Array {
    // A copy, since a later put may overwrite this place. An empty queue gives an empty array.
    const taken = this.#samples.slice(this.#first, this.#first + Math.min(count, this.size));
    this.#first += taken.length;
    this.size -= taken.length;
    return taken;
  }
}
