import { mkdtempSync, readdirSync, readlinkSync } from 'node:fs';
import { readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';

/** The program's own temporary folders, which all name the process that they belong to. */
const RUN_FOLDER = /^(?:velloc|sorvane)-[a-z]+-(\d+)-/;

/** A fresh folder for one run's browser. */
export function makeProfile(): string {
  return mkdtempSync(join(tmpdir(), `velloc-browser-${process.pid}-`));
}

/** What can't be removed now is swept at a later start. */
export async function removeProfile(folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 50 }).catch(() => {});
}

/** Removes the temporary folders of runs that were killed. */
export async function sweepRunFolders(): Promise<void> {
  const names = await readdir(tmpdir()).catch(() => []);
  const abandoned = names.filter((name) => {
    const owner = RUN_FOLDER.exec(name)?.[1];
    return owner !== undefined && !isRunning(Number(owner));
  });
  await Promise.all(abandoned.map((name) => removeProfile(join(tmpdir(), name))));
}

/** Whether the run of this program that had a process id goes on. */
export function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
  } catch {
    // Gone, or somebody else's by now.
    return false;
  }
  return process.platform !== 'linux' || runsNode(processId);
}

/** After a restart of the machine most ids are soon in use again, and threads answer to theirs as well. */
function runsNode(processId: number): boolean {
  if (!readdirSync('/proc').includes(`${processId}`)) return false;
  try {
    // Behind the name of a program that was updated meanwhile stands "(deleted)".
    return basename(readlinkSync(`/proc/${processId}/exe`)).startsWith(basename(process.execPath));
  } catch {
    return false;
  }
}
