/**
 * 16 hexadecimal digits that stand for a text, the same in both processes, and fit for a file's name. It guards
 * against chance alone, not against somebody who looks for two texts with one hash.
 */
export function textHash(text: string): string {
  let a = 0x811c9dc5;
  let b = 0x9747b28c;
  for (let i = 0; i < text.length; i += 1) {
    const unit = text.charCodeAt(i);
    a = Math.imul(a ^ unit, 0x01000193);
    b = Math.imul(b ^ unit, 0x5bd1e995);
    b ^= b >>> 15;
  }
  return hex(a ^ text.length) + hex(b ^ Math.imul(text.length, 0x27d4eb2d));
}

function hex(bits: number): string {
  return (bits >>> 0).toString(16).padStart(8, '0');
}
