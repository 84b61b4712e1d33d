// Films and HEIC photos are made of boxes in boxes, each with its length and a name of four letters.

export interface FileBox {
  readonly name: string;
  readonly content: Buffer;
}

/** Ends at what is no box. */
export function* boxesIn(file: Buffer): Generator<FileBox> {
  for (let at = 0; at + 8 <= file.length; ) {
    const short = file.readUInt32BE(at);
    const isLong = short === 1 && at + 16 <= file.length;
    const size = isLong ? Number(file.readBigUInt64BE(at + 8)) : short || file.length - at;
    const headSize = isLong ? 16 : 8;
    if (size < headSize) return;
    yield { name: file.toString('latin1', at + 4, at + 8), content: file.subarray(at + headSize, at + size) };
    at += size;
  }
}

export function boxIn(file: Buffer, name: string): Buffer | null {
  for (const box of boxesIn(file)) if (box.name === name) return box.content;
  return null;
}

/** Reads numbers one after another, high byte first. */
export class Fields {
  readonly #bytes: Buffer;
  #at = 0;

  constructor(bytes: Buffer, skipped = 0) {
    this.#bytes = bytes;
    this.#at = skipped;
  }

  /** A number of up to 8 bytes; of none it is 0. */
  number(byteCount: number): number {
    if (byteCount === 0) return 0;
    const value = this.bytes(byteCount);
    return byteCount === 8 ? Number(value.readBigUInt64BE()) : value.readUIntBE(0, byteCount);
  }

  bytes(count: number): Buffer {
    if (this.#at + count > this.#bytes.length) throw new RangeError('A photo ends within its description.');
    this.#at += count;
    return this.#bytes.subarray(this.#at - count, this.#at);
  }
}
