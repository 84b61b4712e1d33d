/** What a PNG file says before its pixels, by the names of the parts, as far as `head` reaches. */
export function pngParts(head: Buffer): Map<string, Buffer> {
  const parts = new Map<string, Buffer>();
  for (let at = 8; at + 8 <= head.length; ) {
    const name = head.toString('latin1', at + 4, at + 8);
    if (name === 'IDAT') break;
    const end = at + 8 + head.readUInt32BE(at);
    parts.set(name, head.subarray(at + 8, end));
    at = end + 4;
  }
  return parts;
}
