// Films and HEIC photos are made of these.

/** Numbers have 32 bits each. */
export function box(name: string, ...parts: (string | Buffer | readonly number[])[]): Buffer {
  // Text becomes one byte for each character, and Buffers, such as inner boxes, go in unchanged.
  const content = parts.map((part) => {
    if (typeof part === 'string') return Buffer.from(part, 'latin1');
    if (Buffer.isBuffer(part)) return part;
    const numbers = Buffer.alloc(4 * part.length);
    for (const [index, value] of part.entries()) numbers.writeUInt32BE(value, 4 * index);
    return numbers;
  });
  const size = Buffer.alloc(4);
  // The size counts its own 4 bytes and the name's 4: two numbers make 16.
  size.writeUInt32BE(8 + content.reduce((sum, { length }) => sum + length, 0));
  return Buffer.concat([size, Buffer.from(name, 'latin1'), ...content]);
}
