/** Reads signed 16-bit samples, low byte first, from pieces that may end in the middle of one. */
export class SampleReader {
  #leftOver = new Uint8Array(0);

  /** The samples that a piece completes. */
  read(piece: Uint8Array): Int16Array {
    const bytes = new Uint8Array(this.#leftOver.length + piece.length);
    bytes.set(this.#leftOver);
    bytes.set(piece, this.#leftOver.length);
    const count = Math.floor(bytes.length / 2);
    this.#leftOver = bytes.slice(count * 2);
    // Every processor that runs a desktop has the low byte first, too.
    return new Int16Array(bytes.buffer, 0, count);
  }
}
