import { randomUUID } from 'node:crypto';
import { constants, mkdirSync, readdirSync, type Stats } from 'node:fs';
import {
  type FileHandle,
  lstat,
  open,
  readdir,
  readFile,
  rm,
  rmdir,
  stat,
  unlink,
  writeFile,
} from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { removeQuietly } from './heldFiles';
import { isRunning } from './isRunning';
import { soon, statsInTime } from './mediaDisks';

// What the next start removes: only what a run has noted as its own, never what merely has such a name.

let notes: string | null = null;

interface Note {
  readonly path: string;
  /** Missing when it was noted before it was made. What has other marks by now is something else. */
  readonly marks?: string | undefined;
}

/**
 * Notes that a file or folder is being filled, until the answer is disposed of. What a run that was cut off has
 * left anywhere is so found at the next start. A folder has to be there by now. Without `sweepUnfinished` nothing
 * is noted.
 */
export async function noteUnfinished(path: string): Promise<AsyncDisposable> {
  const file = notes && join(notes, `${process.pid}-${randomUUID()}`);
  if (file) {
    const made = await lstat(path).catch(() => null);
    const note: Note = { path, marks: made ? marksOf(made) : undefined };
    // The notes' disk may be full and the other one not.
    await writeFile(file, JSON.stringify(note)).catch(() => {});
  }
  return {
    [Symbol.asyncDispose]: async () => {
      if (!file) return;
      const folder = await soon(stat(dirname(path)).catch(() => null));
      // What lies on a disk that has gone could not be removed. A later start finds it.
      if (folder !== null && folder !== 'asleep') await removeQuietly(file);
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

async function sweep(file: string, owner: number): Promise<void> {
  if (owner !== process.pid && isRunning(owner)) return;
  const note = await readNote(file);
  if (note) {
    const folder = await statsInTime(dirname(note.path));
    // Its disk may come back.
    if (folder === null || folder === 'asleep') return;
    if (!(await removeLeft(note))) return;
  }
  await removeQuietly(file);
}

async function readNote(file: string): Promise<Note | null> {
  try {
    const note: Note | string = JSON.parse(await readFile(file, 'utf8'));
    // Earlier versions noted nothing but the path.
    return typeof note === 'string' ? { path: note } : note;
  } catch {
    // Cut off itself.
    return null;
  }
}

/** False for what is still in use, as by a browser that is only just ending. */
async function removeLeft({ path, marks }: Note): Promise<boolean> {
  await using held = await holdFolder(path);
  const left = await (held?.stat() ?? lstat(path)).catch(() => null);
  if (!left || (marks !== undefined && marksOf(left) !== marks)) return true;
  if (left.isDirectory()) return marks === undefined || (await removeFolder(path, held));
  await removeQuietly(path);
  return true;
}

/** When it was made, by whom, and that nobody else may enter. Some disks know none of this, and say the same of all. */
function marksOf({ birthtimeMs, uid, mode }: Stats): string {
  return [birthtimeMs, uid, mode].join(' ');
}

/** Keeps a way into a folder itself, whatever its path leads to later. Only Linux has such; else it is null. */
export async function holdFolder(path: string): Promise<FileHandle | null> {
  if (process.platform !== 'linux') return null;
  return await hold(path, constants.O_DIRECTORY).catch(() => null);
}

/** The same for a file. */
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
