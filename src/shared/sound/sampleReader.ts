/** Reads signed 16-bit samples, low byte first, from pieces that may end in the middle of one. */
export class SampleReader {
  #leftOver = new Uint8Array(0);

  /** The samples that a piece completes. They lie in the piece itself where that saves a copy. */
  read(piece: Uint8Array): Int16Array {
    const isWhole = this.#leftOver.length === 0 && piece.byteOffset % 2 === 0;
    const bytes = isWhole ? piece : joined(this.#leftOver, piece);
    const count = Math.floor(bytes.length / 2);
    this.#leftOver = new Uint8Array(bytes.subarray(count * 2));
    // Every processor that runs a desktop has the low byte first, too.
    return new Int16Array(bytes.buffer, bytes.byteOffset, count);
  }
}

function joined(start: Uint8Array, end: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(start.length + end.length);
  bytes.set(start);
  bytes.set(end, start.length);
  return bytes;
}
