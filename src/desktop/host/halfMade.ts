import { randomUUID } from 'node:crypto';
import { mkdirSync, readdirSync, type Stats } from 'node:fs';
import { lstat, readFile, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { holdFolder, removeFolder } from './handles';
import { removeQuietly } from './heldFiles';
import { isRunning, processCount } from './isRunning';
import { soon, statsInTime } from './mediaDisks';

// What the next start removes: only what a run has noted as its own, never what merely has such a name.

let notes: string | null = null;

/** Nothing else in the notes' folder is the program's. */
const NOTE_NAME = /^\d+-[0-9a-f-]{36}$/;
/** What a note can name: files that are being filled, and folders made for a time. */
const OWN_NAMES = [
  /\.(velloc-)?part(-\d+)?(\.[^.]*)?$|\.json\.tmp$/,
  /^((velloc|sorvane)-[a-z]+-\d+|listening|.*\.(velloc-)?part)-(\.[^.]*)?\w{6}$/,
];

interface Note {
  readonly path: string;
  /** Missing when it was noted before it was made. What has other marks by now is something else. */
  readonly marks?: string | undefined;
  /** Where the process id of its run is counted. Earlier versions didn't tell. */
  readonly count?: string | undefined;
}

/**
 * Notes that a file or folder is being filled, until the answer is disposed of. What a run that was cut off has
 * left anywhere is so found at the next start. A folder has to be there by now. Without `sweepHalfMade` nothing
 * is noted.
 */
export async function noteHalfMade(path: string): Promise<AsyncDisposable> {
  const file = notes && join(notes, `${process.pid}-${randomUUID()}`);
  if (file) {
    const made = await lstat(path).catch(() => null);
    const note: Note = { path, marks: made ? marksOf(made) : undefined, count: processCount() };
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
export async function sweepHalfMade(folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  const earlier = readdirSync(folder).filter((name) => NOTE_NAME.test(name));
  notes = folder;
  await Promise.all(earlier.map((name) => sweep(join(folder, name), Number.parseInt(name, 10))));
}

async function sweep(file: string, owner: number): Promise<void> {
  if (owner !== process.pid && isRunning(owner)) return;
  const note = await readNote(file);
  // Nobody can tell from here whether that run lives, but hardly for a month.
  if (note?.count && note.count !== processCount() && (await ageMs(file)) < MONTH_MS) return;
  if (note && OWN_NAMES.some((form) => form.test(basename(note.path)))) {
    const folder = await statsInTime(dirname(note.path));
    // Its disk may come back.
    if (folder === null || folder === 'asleep') return;
    if (!(await removeLeft(note))) return;
  }
  await removeQuietly(file);
}

const MONTH_MS = 30 * 24 * 3600 * 1000;

async function ageMs(file: string): Promise<number> {
  return Date.now() - (await stat(file)).mtimeMs;
}

async function readNote(file: string): Promise<Note | null> {
  try {
    const said: Note | string = JSON.parse(await readFile(file, 'utf8'));
    // Earlier versions noted nothing but the path.
    const note = typeof said === 'string' ? { path: said } : said;
    return typeof note.path === 'string' ? note : null;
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
  if (await isBeingWritten(path)) return false;
  await removeQuietly(path);
  return true;
}

/** A recorder gives something every second. */
const LOOK_MS = 3000;

/** Whether a file changes while it is looked at: its run may be one that can't be seen from here, as from a container. */
export async function isBeingWritten(path: string): Promise<boolean> {
  const look = () =>
    stat(path)
      .then(({ size, mtimeMs }) => `${size} ${mtimeMs}`)
      .catch(() => null);
  const before = await look();
  if (before === null) return false;
  await setTimeout(LOOK_MS);
  return (await look()) !== before;
}

/** When it was made, by whom, and that nobody else may enter. Some disks know none of this, and say the same of all. */
function marksOf({ birthtimeMs, uid, mode }: Stats): string {
  return [birthtimeMs, uid, mode].join(' ');
}
