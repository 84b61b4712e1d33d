import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { askDisk, statsOf } from '#desktop/host/mediaDisks';
import { inRunFolder } from '#desktop/host/runFolders';
import { readPart } from '../media/fileHead';
import { standIn, writeWithFfmpeg } from './standIn';

const PAGE = 'OggS';
/** No page is longer. */
const PAGE_BYTES = 64 * 1024;
const KIND_AT = 5;
const TRACK_AT = 14;
const FIRST_OF_TRACK = 2;
const HEAD_BYTES = 27;

/** All of them get the same, so that they can be joined as they are. */
const CODECS = '-c:v libx264 -preset veryfast -crf 14 -pix_fmt yuv420p -c:a flac -ar 48000 -ac 2'.split(' ');

/**
 * A copy of Ogg recordings that were joined by putting one file behind the other, as web radios do; null for any other
 * file. FFmpeg reads only the first of them.
 */
export async function joinedOggAsOne(path: string, head: Buffer): Promise<string | null> {
  if (head.toString('latin1', 0, PAGE.length) !== PAGE) return null;
  const end = await readPart(path, ((await statsOf(path))?.size ?? 0) - PAGE_BYTES, PAGE_BYTES);
  const last = pagesIn(end).at(-1);
  const pagesAtStart = pagesIn(head);
  const firstTracks = pagesAtStart.slice(
    0,
    pagesAtStart.findIndex(({ isFirst }) => !isFirst),
  );
  if (!last || firstTracks.some(({ track }) => track === last.track)) return null;
  const file = await askDisk(path, () => readFile(path));
  const pages = pagesIn(file);
  const starts = pages
    .filter(({ isFirst }, index) => isFirst && !pages[index - 1]?.isFirst)
    .map(({ at }) => at);
  return await standIn(path, '.mkv', (part) =>
    inRunFolder('velloc-pieces', async (folder) => {
      const list = ['ffconcat version 1.0'];
      for (const [index, at] of starts.entries()) {
        const piece = join(folder, `${index}.ogg`);
        await writeFile(piece, file.subarray(at, starts[index + 1]));
        await writeWithFfmpeg(['-i', piece, '-map', '0:V:0?', '-map', '0:a:0?', ...CODECS, `${index}.mkv`], {
          folder,
        });
        list.push(`file ${index}.mkv`);
      }
      await writeFile(join(folder, 'all.ffconcat'), list.join('\n'));
      await writeWithFfmpeg(['-i', 'all.ffconcat', '-map', '0', '-c', 'copy', part], { folder });
    }),
  );
}

interface OggPage {
  readonly at: number;
  readonly track: number;
  readonly isFirst: boolean;
}

function pagesIn(bytes: Buffer): OggPage[] {
  const pages: OggPage[] = [];
  for (let at = bytes.indexOf(PAGE); at >= 0; at = bytes.indexOf(PAGE, at + HEAD_BYTES)) {
    if (at + HEAD_BYTES > bytes.length) break;
    const isFirst = ((bytes[at + KIND_AT] ?? 0) & FIRST_OF_TRACK) > 0;
    pages.push({ at, track: bytes.readUInt32LE(at + TRACK_AT), isFirst });
  }
  return pages;
}
