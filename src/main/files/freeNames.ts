import { lstatSync, readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { srtNameFor } from '#shared/captions/fileNames';
import { nextFreeVideoPath } from '#shared/export/videoFiles';
import { nextFreePath } from '#shared/numberedPath';
import { pathKey } from '#shared/paths';

export function freeVideoPath(path: string): string {
  const captions = captionsIn(dirname(path));
  return nextFreeVideoPath(path, (one) => isNameTaken(one) || captions.has(keyOf(one)));
}

export function freeFilePath(path: string): string {
  return nextFreePath(path, isNameTaken);
}

/** A name is also taken by a link whose file is away, as on a disk that isn't plugged in. */
export function isNameTaken(path: string): boolean {
  try {
    return lstatSync(path, { throwIfNoEntry: false }) !== undefined;
  } catch {
    return false;
  }
}

/** The captions files of a folder, all with the name that they would have in English. */
function captionsIn(folder: string): Set<string> {
  const captions = namesIn(folder).filter((name) => /\.srt$/i.test(name));
  return new Set(captions.map((name) => keyOf(srtNameFor(join(folder, name)))));
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    // It may still have to be made, or let nobody look into it.
    return [];
  }
}

function keyOf(path: string): string {
  return pathKey(path, process.platform);
}
