// Pictures that the window draws for an export wait in folders of their own until FFmpeg has read them.

import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { buildCaptionConcat } from '#shared/captions/captionBurnList';
import type { CaptionFrame, ExportSettings } from '#shared/types/exportJob';
import { removeFolder } from '../files/removal';

const CAPTIONS = 'velloc-captions-';
const HIGHLIGHTS = 'velloc-highlights-';
const BLANK = 'blank.png';

/** Answers the path of the list by which FFmpeg shows them. */
export async function writeCaptionFrames(
  frames: readonly CaptionFrame[],
  blankPngBase64: string,
  totalSec: number,
): Promise<string> {
  const folder = await newFolder(CAPTIONS);
  const writePng = (file: string, base64: string) =>
    writeFile(join(folder, file), Buffer.from(base64, 'base64'));
  try {
    await writePng(BLANK, blankPngBase64);
    const pictures = [];
    for (const [index, { pngBase64, startSec, endSec }] of frames.entries()) {
      const file = `c${`${index + 1}`.padStart(5, '0')}.png`;
      await writePng(file, pngBase64);
      pictures.push({ file, startSec, endSec });
    }
    const list = join(folder, 'captions.ffconcat');
    await writeFile(list, buildCaptionConcat(pictures, BLANK, totalSec));
    return list;
  } catch (error) {
    await removeFolder(folder);
    throw error;
  }
}

export function makeHighlightDir(): Promise<string> {
  return newFolder(HIGHLIGHTS);
}

export async function writeHighlightFrames(
  dir: string,
  index: number,
  first: number,
  pngs: readonly Uint8Array[],
): Promise<void> {
  if (!isOurs(dir, HIGHLIGHTS)) throw new Error('Not a highlight frames folder.');
  for (const [offset, png] of pngs.entries()) {
    await writeFile(join(dir, highlightFrameName(index, first + offset)), png);
  }
}

export function highlightFrameName(index: number, frame: number): string {
  return `hl${index}_${`${frame}`.padStart(5, '0')}.png`;
}

export async function removeHighlightFrames(dir: string): Promise<void> {
  if (isOurs(dir, HIGHLIGHTS)) await removeFolder(dir);
}

export async function removeCaptionFrames(listPath: string): Promise<void> {
  if (isOurs(dirname(listPath), CAPTIONS)) await removeFolder(dirname(listPath));
}

export async function removeTempFrames({ captionsList, highlights }: ExportSettings): Promise<void> {
  if (captionsList) await removeCaptionFrames(captionsList);
  if (highlights) await removeHighlightFrames(highlights.dir);
}

function newFolder(prefix: string): Promise<string> {
  return mkdtemp(join(tmpdir(), `${prefix}${process.pid}-`));
}

/** The window names these folders, and must not reach any other. */
function isOurs(folder: string, prefix: string): boolean {
  const path = resolve(folder);
  return dirname(path) === resolve(tmpdir()) && basename(path).startsWith(prefix);
}
