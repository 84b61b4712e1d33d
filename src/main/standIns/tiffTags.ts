import { readPart } from '../files/fileHead';

const SHORT = 3;
const ENTRY_BYTES = 12;
/** Far more than any picture says of itself. */
const MOST_BYTES = 64 * 1024;

/** What a TIFF picture says of itself, by tag: null for all but single short numbers. Null for anything else. */
export function tiffTags(tiff: Buffer): Map<number, number | null> | null {
  const start = tiffStart(tiff);
  return start && readTags(tiff.subarray(start.tagsAt), start.isBigEndian);
}

/** The tags of a TIFF file, which may stand at its end, as `tiffTags` answers them. */
export async function tiffTagsOf(path: string, head: Buffer): Promise<Map<number, number | null> | null> {
  const start = tiffStart(head);
  return start && readTags(await readPart(path, start.tagsAt, MOST_BYTES), start.isBigEndian);
}

function tiffStart(head: Buffer): { readonly isBigEndian: boolean; readonly tagsAt: number } | null {
  const order = head.toString('latin1', 0, 4);
  const isBigEndian = order === 'MM\0*';
  if (head.length < 8 || !(isBigEndian || order === 'II*\0')) return null;
  return { isBigEndian, tagsAt: isBigEndian ? head.readUInt32BE(4) : head.readUInt32LE(4) };
}

function readTags(bytes: Buffer, isBigEndian: boolean): Map<number, number | null> {
  const short = (at: number) => (isBigEndian ? bytes.readUInt16BE(at) : bytes.readUInt16LE(at));
  const long = (at: number) => (isBigEndian ? bytes.readUInt32BE(at) : bytes.readUInt32LE(at));
  const tags = new Map<number, number | null>();
  if (bytes.length < 2) return tags;
  const end = Math.min(2 + ENTRY_BYTES * short(0), bytes.length - ENTRY_BYTES + 1);
  for (let at = 2; at < end; at += ENTRY_BYTES) {
    const isShort = short(at + 2) === SHORT && long(at + 4) === 1;
    tags.set(short(at), isShort ? short(at + 8) : null);
  }
  return tags;
}
