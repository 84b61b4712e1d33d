import { constants } from 'node:fs';
import { type FileHandle, lstat, open, readdir, rm, rmdir, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';

// Ways into files and folders themselves, whatever their paths lead to later.

/** Only Linux has a way into a folder; else it is null. */
export async function holdFolder(path: string): Promise<FileHandle | null> {
  if (process.platform !== 'linux') return null;
  return await hold(path, constants.O_DIRECTORY).catch(() => null);
}

export async function hold(path: string, flags = 0): Promise<FileHandle> {
  const held = await open(path, constants.O_NOFOLLOW | flags);
  // On a disk that has gone even closing fails, which would hide what the work itself has to tell.
  held[Symbol.asyncDispose] = () => held.close().catch(() => {});
  return held;
}

const TRIES = 10;
const PAUSE_MS = 50;

/**
 * Removes a folder with all that it holds, and answers whether it is gone. Where it lies others may write, too, and could
 * put a link to the user's files in its place, even while it is being removed: so it is emptied from within.
 */
export async function removeFolder(path: string, held: FileHandle | null): Promise<boolean> {
  const inside = held ? `/proc/self/fd/${held.fd}` : path;
  for (let tries = 1; tries <= TRIES; tries += 1) {
    try {
      const entries = await readdir(inside, { withFileTypes: true });
      await Promise.all(entries.map((entry) => removeEntry(join(inside, entry.name), entry.isDirectory())));
      await rmdir(path);
      return true;
    } catch {
      // It has gone, perhaps with its disk: a later start looks again.
      if ((await lstat(path).catch(() => null)) === null) return false;
      // A program that is just ending may still write there.
      await setTimeout(tries * PAUSE_MS);
    }
  }
  return false;
}

/** An export may leave thousands of files, for which `rm` takes twice as long. */
function removeEntry(path: string, isFolder: boolean): Promise<void> {
  return isFolder ? rm(path, { recursive: true, force: true }) : unlink(path);
}
