import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { removeQuietly } from './heldFiles';

/** The window's key-value storage: one small file a key, so that two running copies never undo each other. */
export interface StorageFolder {
  readAll(): Record<string, string>;
  /** Null removes the key. */
  write(key: string, value: string | null): Promise<void>;
}

const FILE_ENDING = '.json';
const LONGEST_READABLE_NAME = 60;

export function openStorage(folder: string): StorageFolder {
  return {
    readAll() {
      const entries = fileNames(folder).map((name) => readEntry(join(folder, name)));
      return Object.fromEntries(entries.filter((entry) => entry !== null));
    },
    // Written before anything else happens: values keep their order, and a program about to end loses none.
    async write(key, value) {
      const path = join(folder, fileNameOf(key));
      if (value === null) removeEntry(path);
      else writeEntry(path, JSON.stringify([key, value]));
    },
  };
}

function writeEntry(path: string, text: string): void {
  const partPath = `${path}.${process.pid}.part`;
  mkdirSync(dirname(path), { recursive: true });
  try {
    writeFileSync(partPath, text);
    renameSync(partPath, path);
  } catch (error) {
    void removeQuietly(partPath);
    if ((error as NodeJS.ErrnoException).syscall !== 'rename') throw error;
    // Another program looks at one of the two, which can still be written.
    writeFileSync(path, text);
  }
}

/** A file that another program looks at can only be emptied. */
function removeEntry(path: string): void {
  try {
    rmSync(path, { force: true });
  } catch {
    writeFileSync(path, '');
  }
}

/** Readable for people; the hash keeps keys apart that differ only in case, in signs or far behind. */
function fileNameOf(key: string): string {
  const readable = key
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, LONGEST_READABLE_NAME);
  const hash = createHash('sha256').update(key).digest('hex').slice(0, 16);
  return `${readable}-${hash}${FILE_ENDING}`;
}

function fileNames(folder: string): string[] {
  try {
    return readdirSync(folder).filter((name) => name.endsWith(FILE_ENDING));
  } catch {
    return [];
  }
}

/** Null when the file is unreadable or not one of ours. */
function readEntry(path: string): [string, string] | null {
  try {
    const entry: unknown = JSON.parse(readFileSync(path, 'utf8'));
    if (!Array.isArray(entry)) return null;
    const [key, value] = entry;
    return typeof key === 'string' && typeof value === 'string' ? [key, value] : null;
  } catch {
    return null;
  }
}
