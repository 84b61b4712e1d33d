// Pictures that the window draws for an export wait in folders of their own until FFmpeg has read them.

import { copyFile, link, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { isRunFolder, makeRunFolder, removeRunFolder } from '#desktop/host/runFolders';
import { drawnPattern } from '#shared/export/drawnFrames';
import type { ExportSettings } from '#shared/types/exportJob';
import { freeBytes } from '../files/freeBytes';

const DRAWN = 'velloc-drawn';
/** As much room as the frames need stays free for other programs, but no more than this. */
const MAX_SPARE_BYTES = 200e6;

/** Fails where the frames would have no room: on many Linux systems the temporary folder lies in memory. */
export async function makeDrawnFolder(neededBytes: number): Promise<string> {
  const room = await freeBytes(tmpdir());
  const wanted = neededBytes + Math.min(neededBytes, MAX_SPARE_BYTES);
  if (room < wanted) {
    const needed = Math.ceil(wanted / 1e6);
    const free = Math.floor(room / 1e6);
    throw new Error(`The pictures drawn for it need ${needed} MB in ${tmpdir()}, where ${free} MB are free.`);
  }
  return await makeRunFolder(DRAWN);
}

export async function writeDrawnFrames(
  dir: string,
  index: number,
  first: number,
  pngs: readonly Uint8Array[],
): Promise<void> {
  if (!isOurs(dir)) throw new Error('Not a folder of drawn frames.');
  for (const [offset, png] of pngs.entries()) {
    await writeFile(join(dir, drawnFrameName(index, first + offset)), png);
  }
}

/** Gives frames of the strip `from` to the strip `index` as well, numbered there in the order of `frames`. */
export async function repeatDrawnFrames(
  dir: string,
  from: number,
  index: number,
  frames: readonly number[],
): Promise<void> {
  if (!isOurs(dir)) throw new Error('Not a folder of drawn frames.');
  const repeat = async (frame: number, at: number) => {
    const paths = [drawnFrameName(from, frame), drawnFrameName(index, at)] as const;
    const [written, wanted] = paths.map((name) => join(dir, name)) as [string, string];
    // Some disks allow a file no second name, or only a few.
    await link(written, wanted).catch(() => copyFile(written, wanted));
  };
  await Promise.all(frames.map(repeat));
}

export function drawnFrameName(index: number, frame: number): string {
  return drawnPattern(index).replace('%05d', `${frame}`.padStart(5, '0'));
}

export async function removeDrawnFrames(dir: string): Promise<void> {
  if (isOurs(dir)) await removeRunFolder(dir);
}

export async function removeTempFrames({ burnedCaptions, drawnFrames }: ExportSettings): Promise<void> {
  if (burnedCaptions) await removeDrawnFrames(burnedCaptions.dir);
  if (drawnFrames) await removeDrawnFrames(drawnFrames.dir);
}

/** The window names these folders, and must not reach any other. */
function isOurs(folder: string): boolean {
  return isRunFolder(folder) && basename(folder).startsWith(DRAWN);
}
