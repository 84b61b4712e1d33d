import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isRunning } from './isRunning';

// Temporary folders. Each names the process that it belongs to, so that the next start finds what a killed one left.

const RUN_FOLDER = /^(?:velloc|sorvane)-[a-z]+-(\d+)-/;

/** Two words in small letters. */
type FolderName = `${'velloc' | 'sorvane'}-${string}`;

export function makeRunFolder(name: FolderName): Promise<string> {
  return mkdtemp(join(tmpdir(), `${name}-${process.pid}-`));
}

/** What can't be removed now is swept at a later start. */
export async function removeRunFolder(folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 50 }).catch(() => {});
}

/** Gives work a folder for its time. */
export async function inRunFolder<T>(name: FolderName, work: (folder: string) => Promise<T>): Promise<T> {
  const folder = await makeRunFolder(name);
  try {
    return await work(folder);
  } finally {
    await removeRunFolder(folder);
  }
}

/** Removes the folders of runs that were killed. */
export async function sweepRunFolders(): Promise<void> {
  const names = await readdir(tmpdir()).catch(() => []);
  const abandoned = names.filter((name) => {
    const owner = RUN_FOLDER.exec(name)?.[1];
    return owner !== undefined && !isRunning(Number(owner));
  });
  await Promise.all(abandoned.map((name) => removeRunFolder(join(tmpdir(), name))));
}
