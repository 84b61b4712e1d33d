import { pngParts } from '../colors/pngParts';
import { askedOnce } from '../ffmpeg/askedOnce';
import { readHead } from '../files/fileHead';
import { tiffTags } from '../standIns/tiffTags';

/** What describes a photo stands before its pixels. */
const HEAD_BYTES = 256 * 1024;
const ORIENTATION = 0x0112;

/** FFmpeg's filters that turn a photo for showing, by the number that cameras note. */
const TURNS: readonly (readonly string[])[] = [
  [],
  ['hflip'],
  ['hflip', 'vflip'],
  ['vflip'],
  ['transpose=cclock_flip'],
  ['transpose=clock'],
  ['transpose=clock_flip'],
  ['transpose=cclock'],
];

/**
 * How a JPEG or PNG file is turned for showing. Cameras store a photo as the sensor saw it and note its turn among much
 * else. The window's browser reads the turn alone, and so does this: FFmpeg gives up on it when anything else is damaged.
 */
export const readTurn = askedOnce(async (path): Promise<readonly string[]> => {
  const notes = findNotes(await readHead(path, HEAD_BYTES));
  return TURNS[((notes && tiffTags(notes)?.get(ORIENTATION)) ?? 1) - 1] ?? [];
});

export function isOnItsSide(turn: readonly string[]): boolean {
  return turn.some((filter) => filter.startsWith('transpose'));
}

/** The camera's notes, in the form of a TIFF file. */
function findNotes(head: Buffer): Buffer | null {
  if (head.toString('latin1', 1, 4) === 'PNG') return pngParts(head).get('eXIf') ?? null;
  const mark = 'Exif\0\0';
  for (let at = 2; at + 10 <= head.length && head[at] === 0xff && head[at + 1] !== 0xda; ) {
    const end = at + 2 + head.readUInt16BE(at + 2);
    if (head[at + 1] === 0xe1 && head.toString('latin1', at + 4, at + 10) === mark) {
      return head.subarray(at + 10, end);
    }
    at = end;
  }
  return null;
}
