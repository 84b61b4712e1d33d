import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { inRunFolder } from '#desktop/host/runFolders';
import { askFfprobe, type FfprobeAnswer } from '../ffmpeg/askFfprobe';
import { KEEP_MONO_LEVEL } from '../ffmpeg/stereo';
import { secondsIn, usedStreams } from '../ffmpeg/streams';
import { readPart } from '../files/fileHead';
import { standIn, writeWithFfmpeg } from './standIn';

const PAGE = 'OggS';
/** No page is longer. */
const PAGE_BYTES = 64 * 1024;
const KIND_AT = 5;
const TRACK_AT = 14;
const FIRST_OF_TRACK = 2;
const HEAD_BYTES = 27;
/** Days of radio don't fit into the memory. */
const READ_BYTES = 4 * 1024 * 1024;

/** All parts get the same codecs, so that they can be joined as they are. */
const CODECS = [
  ...'-c:v libx264 -preset veryfast -crf 14 -pix_fmt yuv420p -c:a flac -ar 48000 -ac 2'.split(' '),
  ...['-af', KEEP_MONO_LEVEL],
];

interface Joined {
  /** What the recordings are together. */
  readonly answer: FfprobeAnswer;
  readonly makeCopy: () => Promise<string>;
}

/**
 * Ogg recordings that were joined by putting one file behind the other, as web radios do; null for any other file. FFmpeg
 * reads only the first of them.
 */
export async function joinedOgg(path: string, head: Buffer): Promise<Joined | null> {
  if (head.toString('latin1', 0, PAGE.length) !== PAGE) return null;
  const size = (await statsOf(path))?.size ?? 0;
  const last = pagesIn(await readPart(path, size - PAGE_BYTES, PAGE_BYTES)).at(-1);
  const pagesAtStart = pagesIn(head);
  const trackCount = pagesAtStart.findIndex(({ isFirst }) => !isFirst);
  const tracks = pagesAtStart.slice(0, trackCount).map(({ track }) => track);
  if (!last || trackCount < 0 || tracks.includes(last.track)) return null;
  const starts = await findStarts(path, size);
  const pieces = starts.map((at, index) => `subfile,,start,${at},end,${starts[index + 1] ?? size},,:${path}`);
  const answers = await Promise.all(pieces.map((piece) => askFfprobe(piece).catch(() => null)));
  const lengths = answers.map((answer) => secondsIn(answer?.format?.duration));
  // Radio is recorded up to any moment: the last song may have no more than its head.
  const heard = pieces.filter((_, index) => lengths[index]);
  const first = answers.find((_, index) => lengths[index]);
  if (!first) return null;
  const duration = `${lengths.reduce((sum, lengthSec) => sum + lengthSec)}`;
  return {
    answer: { ...first, format: { ...first.format, start_time: '0', duration }, streams: usedStreams(first) },
    makeCopy: () => standIn(path, '.mkv', (part) => writeJoined(heard, part)),
  };
}

function writeJoined(pieces: readonly string[], part: string): Promise<void> {
  return inRunFolder('velloc-pieces', async (folder) => {
    const options = { folder, urgency: 'later' } as const;
    const list = ['ffconcat version 1.0'];
    for (const [index, piece] of pieces.entries()) {
      const output = [...CODECS, `${index}.mkv`];
      await writeWithFfmpeg(['-i', piece, '-map', '0:V:0?', '-map', '0:a:0?', ...output], options);
      list.push(`file ${index}.mkv`);
    }
    await writeFile(join(folder, 'all.ffconcat'), list.join('\n'));
    await writeWithFfmpeg(['-i', 'all.ffconcat', '-map', '0', '-c', 'copy', part], options);
  });
}

/** The first pages of all tracks of a recording stand at its start. */
async function findStarts(path: string, size: number): Promise<number[]> {
  const starts: number[] = [];
  let isInStart = false;
  for (let at = 0; at < size; ) {
    const pages = pagesIn(await readPart(path, at, READ_BYTES));
    for (const page of pages) {
      if (page.isFirst && !isInStart) starts.push(at + page.at);
      isInStart = page.isFirst;
    }
    at += pages.at(-1)?.end ?? READ_BYTES - PAGE_BYTES;
  }
  return starts;
}

interface OggPage {
  readonly at: number;
  readonly end: number;
  readonly track: number;
  readonly isFirst: boolean;
}

function pagesIn(bytes: Buffer): OggPage[] {
  const pages: OggPage[] = [];
  for (let at = bytes.indexOf(PAGE); at >= 0; at = bytes.indexOf(PAGE, pages.at(-1)?.end)) {
    const headEnd = at + HEAD_BYTES;
    if (headEnd > bytes.length) break;
    const lengths = bytes.subarray(headEnd, headEnd + (bytes[headEnd - 1] ?? 0));
    const end = lengths.reduce((sum, length) => sum + length, headEnd + lengths.length);
    const isFirst = ((bytes[at + KIND_AT] ?? 0) & FIRST_OF_TRACK) > 0;
    pages.push({ at, end, track: bytes.readUInt32LE(at + TRACK_AT), isFirst });
  }
  return pages;
}
