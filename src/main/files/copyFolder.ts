// Where copies are kept that can be made again.

import { readdir, rmdir, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import { dataFolder } from '../folders';

/** Copies stay so long unused: that of a long film takes a while to make. */
const KEPT_UNUSED_MS = 30 * 24 * 3600 * 1000;

export function copyFolder(): string {
  return join(dataFolder(), 'proxies');
}

/** For the sounds of films. */
export function soundFolder(): string {
  return join(dataFolder(), 'film-sounds');
}

/** Whether a copy is there. Its time tells when it was last wanted. */
export function findCopy(copyPath: string): Promise<boolean> {
  const now = new Date();
  return utimes(copyPath, now, now).then(
    () => true,
    () => false,
  );
}

/** Removes what no project has wanted for long, and what was made of files that have changed since. */
export async function sweepCopies(folder: string): Promise<void> {
  // `VELLOC_DATA_DIR` may name a folder where the user has proxies of his own.
  const names = (await readdir(folder).catch(() => [])).filter((name) => /^[0-9a-f]{40}(\.|$)/.test(name));
  for (const path of names.map((name) => join(folder, name))) {
    if (await isUnused(path)) await removeCopy(path);
  }
}

async function removeCopy(path: string): Promise<void> {
  // A filmstrip is a folder of pictures. Its list, last by name, goes first: with that it would stay in use without them.
  const names = await readdir(path).catch(() => []);
  for (const name of names.toSorted().toReversed()) await removeQuietly(join(path, name));
  await rmdir(path).catch(() => removeQuietly(path));
}

/** Whether `findCopy` has not been asked for it in a month. */
export async function isUnused(copyPath: string): Promise<boolean> {
  const stats = await stat(copyPath).catch(() => null);
  return stats !== null && Date.now() - stats.mtimeMs > KEPT_UNUSED_MS;
}
