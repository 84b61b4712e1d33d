import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { noteUnfinished, removeFolder } from './unfinished';

// Folders that only their owner may enter, each for one piece of work. No others are ever removed with all they hold.

/** By the folders that are in use. */
const notes = new Map<string, AsyncDisposable>();

/** Two words in small letters. */
type FolderName = `${'velloc' | 'sorvane'}-${string}`;

/** In the system's temporary folder, which all accounts share. */
export function makeRunFolder(name: FolderName): Promise<string> {
  return makeFolderBeside(join(tmpdir(), `${name}-${process.pid}-`));
}

/** In the place where the work's result will be: a folder whose path begins so. */
export async function makeFolderBeside(beginning: string): Promise<string> {
  const folder = await mkdtemp(beginning);
  notes.set(folder, await noteUnfinished(folder));
  return folder;
}

export function isRunFolder(path: string): boolean {
  return notes.has(path);
}

/** What can't be removed now is swept at the next start. */
export async function removeRunFolder(folder: string): Promise<void> {
  if (!(await removeFolder(folder))) return;
  await notes.get(folder)?.[Symbol.asyncDispose]();
  notes.delete(folder);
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
