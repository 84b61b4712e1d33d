import { randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isRunning } from '#desktop/host/isRunning';
import { statsInTime } from '#desktop/host/mediaDisks';
import { readJsonFile } from './jsonFile';
import { removeFolder, removeQuietly } from './removal';

let notes: string | null = null;

/**
 * Notes that a file or folder is being filled, until the answer is disposed of. What a run that was cut off has
 * left anywhere is so found at the next start. Without `sweepUnfinished` nothing is noted.
 */
export async function noteUnfinished(path: string): Promise<AsyncDisposable> {
  const note = notes && join(notes, `${process.pid}-${randomUUID()}`);
  // The notes' disk may be full and the other one not.
  if (note) await writeFile(note, JSON.stringify(path)).catch(() => {});
  return {
    [Symbol.asyncDispose]: async () => {
      if (note) await removeQuietly(note);
    },
  };
}

/** Removes what earlier runs have left half made, and keeps the notes of this one in the same folder. */
export async function sweepUnfinished(folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  const earlier = readdirSync(folder);
  notes = folder;
  await Promise.all(earlier.map((name) => sweep(join(folder, name), Number.parseInt(name, 10))));
}

async function sweep(note: string, owner: number): Promise<void> {
  if (owner !== process.pid && isRunning(owner)) return;
  // One that was cut off counts as empty: the beginning of a path may name a folder of the user's.
  const path = String((await readJsonFile(note)) ?? '');
  const folder = path && (await statsInTime(dirname(path)));
  // Its disk may come back.
  if (folder === null || folder === 'asleep') return;
  if (path) await removeFolder(path);
  await removeQuietly(note);
}
