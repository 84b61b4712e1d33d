import { rm } from 'node:fs/promises';

/** What is left behind is removed as well as it can be: that never fails the work that left it. */
export async function removeQuietly(path: string): Promise<void> {
  await rm(path, { force: true }).catch(() => {});
}
