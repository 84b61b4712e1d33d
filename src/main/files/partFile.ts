import { constants, existsSync } from 'node:fs';
import {
  access,
  type FileHandle,
  lstat,
  mkdir,
  open,
  readdir,
  readFile,
  realpath,
  stat,
} from 'node:fs/promises';
import { basename, dirname, join, parse } from 'node:path';
import { noteHalfMade } from '#desktop/host/halfMade';
import { moveFile, onceFree, removeQuietly } from '#desktop/host/heldFiles';
import { makeFolderBeside, whileThere } from '#desktop/host/runFolders';
import { DISK_FAULTS } from '#shared/diskFaults';
import { tellReason } from '../process/lastLines';
import { exists, noFolder } from './exists';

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
  return (await fillPart(path, partPath, fill, () => path)).answer;
}

/** Fills a file that replaces none, and answers its path: `freeName` finds a name that nobody has taken by then. */
export async function fillNewFile(
  path: string,
  fill: (partPath: string) => Promise<void>,
  freeName: (path: string) => string,
): Promise<string> {
  return (await fillPart(path, ownPartPath(path), fill, freeName)).target;
}

async function fillPart<T>(
  path: string,
  partPath: string,
  fill: (partPath: string) => Promise<T>,
  nameFor: (path: string) => string,
): Promise<{ readonly answer: T; readonly target: string }> {
  await makeFolderOf(path);
  await using _note = await noteHalfMade(partPath);
  try {
    const answer = await fill(partPath);
    await flush(partPath);
    const target = nameFor(path);
    await moveFile(partPath, target);
    await flushName(target);
    return { answer, target };
  } catch (error) {
    await removeQuietly(partPath);
    throw inPlainWords(error, partPath, path);
  }
}

/** Windows refuses to make a disk's own folder, although it is there. */
async function makeFolderOf(path: string): Promise<void> {
  const folder = dirname(path);
  if (!(await exists(folder))) await mkdir(folder, { recursive: true });
}

/** The user knows nothing of part files. */
export function inPlainWords(error: unknown, partPath: string, path: string): unknown {
  const { code, path: named } = error as NodeJS.ErrnoException;
  if (named === partPath && code === 'EINVAL') return new Error(DISK_FAULTS.nameIsRefused);
  if (named === partPath && code === 'ENOENT') return whyNotThere(path);
  return tellReason(error, (reason) => reason.replaceAll(partPath, path));
}

/** Why a file that is being written is not there. Its folder may have been renamed, or its disk unplugged. */
function whyNotThere(path: string): Error {
  const folder = dirname(path);
  if (!existsSync(folder)) return noFolder(folder);
  if (basename(path).match(REFUSED)) return new Error(DISK_FAULTS.nameIsRefused);
  return new Error(`Another program has removed ${basename(path)} while it was being written.`);
}

/** Fills a folder of files as `fillFile` does a file; one that stands under the name already is replaced. */
export async function fillFolder<T>(path: string, fill: (partPath: string) => Promise<T>): Promise<T> {
  await makeFolderOf(path);
  return await whileThere(makeFolderBeside(partPathFor(path, '.part-')), async (folder) => {
    // With the rights that the user's folders have.
    const part = join(folder, 'part');
    await mkdir(part);
    const answer = await fill(part);
    await moveFile(path, join(folder, 'before')).catch(() => {});
    await moveFile(part, path);
    return answer;
  });
}

/** Replaces a file as a whole: after a crash or on a full disk the old one is still there. */
export async function writeWholeFile(path: string, content: string | Uint8Array): Promise<void> {
  const target = await replaceable(path);
  try {
    await fillFile(target.path, async (partPath) => {
      const part = await open(partPath, 'wx', target.before?.mode);
      if (target.before) await takeRights(part, target.before);
      await writeAndClose(part, content);
    });
  } catch (error) {
    const isFolderClosed = ['EACCES', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');
    if (!isFolderClosed || !target.before) throw error;
    await writeInPlace(target.path, content).catch((fault) => {
      throw tellReason(fault);
    });
  }
}

/** For a file that may be written in a folder that may not. When it fails, the old content is put back. */
async function writeInPlace(path: string, content: string | Uint8Array): Promise<void> {
  const old = await readFile(path);
  try {
    await writeAndClose(await open(path, 'w'), content);
  } catch (error) {
    await writeAndClose(await open(path, 'w'), old);
    throw error;
  }
}

/**
 * Writes a file that is not there yet and answers its path: the given one, or the next free one with a dash and
 * a number before the ending. Two writers never get the same.
 */
export async function writeNewFile(path: string, content: string | Uint8Array): Promise<string> {
  await makeFolderOf(path);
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
      await removeQuietly(free);
      throw inPlainWords(error, free, path);
    }
  }
}

/** Fails for a name that the disk can't hold: a long job would otherwise end with that. */
export async function requireShortName(path: string): Promise<void> {
  await lstat(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENAMETOOLONG') throw error;
  });
}

/** Another running copy of the program may be filling the same file. */
function ownPartPath(path: string): string {
  return partPathFor(path, `.${process.pid.toString(36)}${Math.random().toString(36).slice(2, 8)}.part`);
}

/** Signs that some disks don't take in names. */
const REFUSED = /[?*:|<>"\\]/g;

/**
 * The longest name that a file can have still has one for its part: a name holds 255 bytes. What a disk refuses in the
 * rest of it stays, so that the disk does so before the work and not after it. The next start removes only what
 * bears such a mark (`halfMade.ts`).
 */
export function partPathFor(path: string, mark: string): string {
  const { dir, name, ext } = parse(path);
  const refused = new Set(name.slice(40).match(REFUSED));
  return join(dir, `${name.slice(0, 40)}${[...refused].join('')}${mark}${ext.slice(0, 10)}`);
}

interface Rights {
  readonly mode: number;
  readonly gid: number;
}

/** A link stays a link, a file keeps its rights, and one that may not be written is refused. */
async function replaceable(path: string): Promise<{ path: string; before?: Rights }> {
  const real = await realpath(path).catch(() => null);
  if (real === null) return { path };
  await access(real, constants.W_OK);
  const { mode, gid } = await stat(real);
  return { path: real, before: { mode: mode & 0o777, gid } };
}

/** A new file belongs to the user's own group, which may write it only if the user's settings say so. */
async function takeRights(file: FileHandle, { mode, gid }: Rights): Promise<void> {
  // Not everybody may give a file to every group, and not every disk keeps rights.
  await file.chown(-1, gid).catch(() => {});
  await file.chmod(mode).catch(() => {});
}

async function writeAndClose(file: FileHandle, content: string | Uint8Array): Promise<void> {
  try {
    await file.writeFile(content);
    await file.sync();
  } finally {
    await file.close();
  }
}

/** Brings a file to the disk: the system would keep what was written in memory for a while. */
export async function flush(path: string): Promise<void> {
  await syncAndClose(await onceFree(() => open(path, 'r+')));
}

/** Brings a folder's files to the disk: two at once take half the time, more would hold up whoever else saves. */
export async function flushFiles(folder: string): Promise<void> {
  const names = (await readdir(folder)).values();
  const flushInTurn = async () => {
    for (const name of names) await flush(join(folder, name));
  };
  await Promise.all([flushInTurn(), flushInTurn()]);
  await flushNames(folder);
}

/** Brings the names in a folder to the disk, as far as the system lets programs do that. */
async function flushNames(folder: string): Promise<void> {
  await open(folder)
    .then(syncAndClose)
    .catch(() => {});
}

/** Brings the name to the disk that a file or folder has just been given. */
export async function flushName(path: string): Promise<void> {
  if (process.platform !== 'win32') return await flushNames(dirname(path));
  // There it goes to the disk with what bears it, and the folder can't be flushed.
  await open(path, 'r+')
    .then(syncAndClose)
    .catch(() => {});
}

async function syncAndClose(file: FileHandle): Promise<void> {
  try {
    await file.sync();
  } finally {
    await file.close();
  }
}
