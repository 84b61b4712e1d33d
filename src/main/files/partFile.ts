import { constants } from 'node:fs';
import { access, type FileHandle, mkdir, open, readdir, realpath, rename, rm, stat } from 'node:fs/promises';
import { dirname, format, join, parse } from 'node:path';

/** What nobody has written to for this long was left by a run that was cut off. */
const ABANDONED_AFTER_MS = 24 * 60 * 60 * 1000;
const PART_NAME = /\.[0-9a-z]+\.part(\.[^.]*)?$/;

/**
 * Fills a file under a part name in the same folder (made when missing) and moves it to its own name when it is
 * complete and on the disk. When that fails the part file is removed and whatever stood under the name is
 * untouched. The part name keeps the ending, by which FFmpeg chooses the format.
 */
export async function fillFile<T>(
  path: string,
  fill: (partPath: string) => Promise<T>,
  partPath = ownPartPath(path),
): Promise<T> {
  await mkdir(dirname(path), { recursive: true });
  try {
    const answer = await fill(partPath);
    await flush(partPath);
    await rename(partPath, path);
    return answer;
  } catch (error) {
    await rm(partPath, { force: true }).catch(() => {});
    // The user knows nothing of part files.
    if (error instanceof Error) error.message = error.message.replace(partPath, path);
    throw error;
  }
}

/** The same for a folder of files; one that stands under the name already is replaced. */
export async function fillFolder<T>(
  path: string,
  fill: (partPath: string) => Promise<T>,
  partPath = ownPartPath(path),
): Promise<T> {
  await mkdir(partPath, { recursive: true });
  try {
    const answer = await fill(partPath);
    await rm(path, { recursive: true, force: true });
    await rename(partPath, path);
    return answer;
  } catch (error) {
    await rm(partPath, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}

/** Replaces a file as a whole: after a crash or on a full disk the old one is still there. */
export async function writeWholeFile(path: string, content: string | Uint8Array): Promise<void> {
  const target = await replaceable(path);
  await fillFile(target.path, async (partPath) => {
    const part = await open(partPath, 'wx', target.mode);
    await writeAndClose(part, content);
  });
}

/**
 * Writes a file that is not there yet and answers its path: the given one, or the next free one with a dash and
 * a number before the ending. Two writers never get the same.
 */
export async function writeNewFile(path: string, content: string | Uint8Array): Promise<string> {
  await mkdir(dirname(path), { recursive: true });
  const { dir, name, ext } = parse(path);
  for (let number = 0; ; number++) {
    const free = number === 0 ? path : join(dir, `${name}-${number}${ext}`);
    const file = await open(free, 'wx').catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'EEXIST') return null;
      throw error;
    });
    if (!file) continue;
    try {
      await writeAndClose(file, content);
      return free;
    } catch (error) {
      await rm(free, { force: true }).catch(() => {});
      throw error;
    }
  }
}

/** Removes what runs that were cut off left in a folder; other running copies keep theirs. */
export async function removeAbandonedParts(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => []);
  for (const name of names.filter((name) => PART_NAME.test(name))) {
    const path = join(folder, name);
    const written = await stat(path).catch(() => null);
    if (written && Date.now() - written.mtimeMs > ABANDONED_AFTER_MS) {
      await rm(path, { recursive: true }).catch(() => {});
    }
  }
}

/** Another running copy of the program may be filling the same file. */
function ownPartPath(path: string): string {
  const { dir, name, ext } = parse(path);
  const mark = `${process.pid.toString(36)}${Math.random().toString(36).slice(2, 8)}`;
  return format({ dir, name: `${name}.${mark}.part`, ext });
}

/** A link stays a link, a file keeps its rights, and one that may not be written is refused. */
async function replaceable(path: string): Promise<{ path: string; mode: number }> {
  const real = await realpath(path).catch(() => null);
  if (real === null) return { path, mode: 0o666 };
  await access(real, constants.W_OK);
  return { path: real, mode: (await stat(real)).mode & 0o777 };
}

async function writeAndClose(file: FileHandle, content: string | Uint8Array): Promise<void> {
  try {
    await file.writeFile(content);
    await file.sync();
  } finally {
    await file.close();
  }
}

async function flush(path: string): Promise<void> {
  const file = await open(path, 'r+');
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}
