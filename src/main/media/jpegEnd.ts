const END = 0xd9;
const SCAN = 0xda;

/**
 * Whether a JPEG file stops before its picture does. FFmpeg and players fill up the rest with grey and say nothing.
 * A thumbnail inside has an end of its own, and phones write more behind that of the picture.
 */
export function isJpegCutOff(file: Buffer): boolean {
  let at = 2;
  while (at + 4 <= file.length) {
    // What is no JPEG file at all is for others to tell.
    if (file[at] !== 0xff) return false;
    const marker = file[at + 1];
    if (marker === END) return false;
    if (marker === 0xff) at += 1;
    else at += 2 + file.readUInt16BE(at + 2);
    if (marker === SCAN) at = scanEnd(file, at);
  }
  return !(file[at] === 0xff && file[at + 1] === END);
}

/** Where the next marker stands: not a stuffed byte, nor one of those by which a scan starts anew. */
function scanEnd(file: Buffer, from: number): number {
  for (let at = file.indexOf(0xff, from); at >= 0; at = file.indexOf(0xff, at + 1)) {
    const next = file[at + 1] ?? 0;
    if (next !== 0 && !(next >= 0xd0 && next <= 0xd7)) return at;
  }
  return file.length;
}
