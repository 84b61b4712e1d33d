import { type FileHandle, mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { noteHalfMade } from './halfMade';
import { holdFolder, removeFolder } from './handles';

// Folders that only their owner may enter, each for one piece of work. No others are ever removed with all they hold.

interface RunFolder {
  readonly held: FileHandle | null;
  readonly note: AsyncDisposable;
}

/** By their paths: those that are in use. */
const folders = new Map<string, RunFolder>();

/** Two words in small letters: the next start removes no folder with another name. */
type FolderName = `${'velloc' | 'sorvane'}-${string}`;

/** In the system's temporary folder, which all accounts share. */
export function makeRunFolder(name: FolderName): Promise<string> {
  return makeFolderBeside(join(tmpdir(), `${name}-${process.pid}-`));
}

/** In the place where the work's result will be: a folder whose path begins so. */
export async function makeFolderBeside(beginning: string): Promise<string> {
  const path = await mkdtemp(beginning);
  folders.set(path, { held: await holdFolder(path), note: await noteHalfMade(path) });
  return path;
}

export function isRunFolder(path: string): boolean {
  return folders.has(path);
}

/** What can't be removed now is swept at the next start. */
export async function removeRunFolder(path: string): Promise<void> {
  const folder = folders.get(path);
  if (!folder) return;
  folders.delete(path);
  await using _held = folder.held;
  if (await removeFolder(path, folder.held)) await folder.note[Symbol.asyncDispose]();
}

/** Gives work a folder for its time. */
export function inRunFolder<T>(name: FolderName, work: (folder: string) => Promise<T>): Promise<T> {
  return whileThere(makeRunFolder(name), work);
}

export async function whileThere<T>(
  making: Promise<string>,
  work: (folder: string) => Promise<T>,
): Promise<T> {
  const folder = await making;
  try {
    return await work(folder);
  } finally {
    await removeRunFolder(folder);
  }
}
