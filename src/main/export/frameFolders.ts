// Pictures that the window draws for an export wait in folders of their own until FFmpeg has read them.

import { mkdtemp, readdir, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { buildCaptionConcat, readCaptionConcat } from '#shared/captions/captionBurnList';
import type { CaptionFrame, ExportSettings } from '#shared/types/exportJob';
import { removeFolder } from '../files/removal';

const CAPTIONS = 'velloc-captions-';
const HIGHLIGHTS = 'velloc-highlights-';
const BLANK = 'blank.png';

/** Answers the path of the list by which FFmpeg shows them. With it, more of them join those before. */
export async function writeCaptionFrames(
  frames: readonly CaptionFrame[],
  blankPng: Uint8Array,
  totalSec: number,
  listPath?: string,
): Promise<string> {
  if (listPath && !isOurs(dirname(listPath), CAPTIONS)) throw new Error('Not a caption frames folder.');
  const folder = listPath ? dirname(listPath) : await newFolder(CAPTIONS);
  const list = join(folder, 'captions.ffconcat');
  try {
    if (!listPath) await writeFile(join(folder, BLANK), blankPng);
    const pictures = listPath ? readCaptionConcat(await readFile(list, 'utf8')).frames : [];
    const written = (await readdir(folder)).length;
    for (const [index, { png, startSec, endSec }] of frames.entries()) {
      const file = `c${`${written + index}`.padStart(5, '0')}.png`;
      await writeFile(join(folder, file), png);
      pictures.push({ file, startSec, endSec });
    }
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
  if (isOurs(dir, HIGHLIGHTS) || isOurs(dir, CAPTIONS)) await removeFolder(dir);
}

export async function removeTempFrames({ captionsList, highlights }: ExportSettings): Promise<void> {
  if (captionsList) await removeHighlightFrames(dirname(captionsList));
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
