import { randomUUID } from 'node:crypto';
import { constants, mkdirSync, readdirSync, type Stats } from 'node:fs';
import { lstat, open, readdir, readFile, rm, rmdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { removeQuietly } from './heldFiles';
import { isRunning } from './isRunning';
import { statsInTime } from './mediaDisks';

// What the next start removes: only what a run has noted as its own, never what merely has such a name.

let notes: string | null = null;

interface Note {
  readonly path: string;
  /** Missing when it was noted before it was made. What was made at another moment is something else. */
  readonly madeMs?: number | undefined;
}

/**
 * Notes that a file or folder is being filled, until the answer is disposed of. What a run that was cut off has
 * left anywhere is so found at the next start. A folder has to be there by now. Without `sweepUnfinished` nothing
 * is noted.
 */
export async function noteUnfinished(path: string): Promise<AsyncDisposable> {
  const file = notes && join(notes, `${process.pid}-${randomUUID()}`);
  if (file) {
    const note: Note = { path, madeMs: (await lstat(path).catch(() => null))?.birthtimeMs };
    // The notes' disk may be full and the other one not.
    await writeFile(file, JSON.stringify(note)).catch(() => {});
  }
  return {
    [Symbol.asyncDispose]: async () => {
      if (file) await removeQuietly(file);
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
    await removeLeft(note);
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

async function removeLeft({ path, madeMs }: Note): Promise<void> {
  const left = await lstat(path).catch(() => null);
  if (!left || (madeMs !== undefined && left.birthtimeMs !== madeMs)) return;
  if (!left.isDirectory()) await removeQuietly(path);
  else if (madeMs !== undefined && isClosedToOthers(left)) await removeFolder(path, left.ino);
}

/** Others could put a link to the user's files in the place of what is just being removed. */
function isClosedToOthers({ uid, mode }: Stats): boolean {
  return process.platform === 'win32' || (uid === process.getuid?.() && (mode & 0o022) === 0);
}

/**
 * Removes a folder with all that it holds, and answers whether it is gone. Where it lies others may write, too, and
 * could put another folder in its place, or a link to the user's files, even while it is being removed. So it is told by
 * its id and its owner, and emptied from within, for which only Linux has paths.
 */
export async function removeFolder(path: string, fileId: number): Promise<boolean> {
  try {
    await using folder =
      process.platform === 'linux' ? await open(path, constants.O_DIRECTORY | constants.O_NOFOLLOW) : null;
    const found = await (folder?.stat() ?? lstat(path));
    if (found.ino !== fileId || isStrangers(found)) return false;
    await removeWithContent(path, folder ? `/proc/self/fd/${folder.fd}` : path);
    return true;
  } catch {
    return false;
  }
}

/** Disks that know no owners mostly give all to root. */
function isStrangers({ uid }: Stats): boolean {
  return uid !== 0 && uid !== process.getuid?.();
}

const TRIES = 10;
const PAUSE_MS = 50;

/** A program that is just ending may still write there. */
async function removeWithContent(path: string, inside: string): Promise<void> {
  for (let tries = 1; ; tries += 1) {
    try {
      const names = await readdir(inside);
      await Promise.all(names.map((name) => rm(join(inside, name), { recursive: true, force: true })));
      return await rmdir(path);
    } catch (error) {
      if (tries === TRIES) throw error;
    }
    await setTimeout(PAUSE_MS);
  }
}
