import { rename, rm } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';

// On Windows a file that another program looks at can be neither moved nor removed. Virus scanners, synced folders and
// Explorer's little pictures do that to each new one, mostly for less than a second.

const PATIENCE_MS = 10_000;
const PAUSE_MS = 50;

/** Whether a task failed because others look at the file. Elsewhere the same errors tell of missing rights. */
function isHeld({ code }: NodeJS.ErrnoException): boolean {
  return process.platform === 'win32' && ['EBUSY', 'EPERM', 'EACCES'].includes(code ?? '');
}

/** Does something with a file as soon as others have let go of it. */
export async function onceFree<T>(task: () => Promise<T>): Promise<T> {
  const untilMs = performance.now() + PATIENCE_MS;
  for (;;) {
    try {
      return await task();
    } catch (error) {
      if (!isHeld(error as Error) || performance.now() > untilMs) throw error;
    }
    await setTimeout(PAUSE_MS);
  }
}

/** A file or folder. A file that has the new name already is replaced. */
export function moveFile(from: string, to: string): Promise<void> {
  return onceFree(() => rename(from, to));
}

export function removeFile(path: string): Promise<void> {
  return onceFree(() => rm(path, { force: true }));
}

/** What is left behind is removed as well as it can be: that never fails the work that left it. */
export async function removeQuietly(path: string): Promise<void> {
  await removeFile(path).catch(() => {});
}
