import { access } from 'node:fs/promises';
import { statsOf } from '#desktop/host/mediaDisks';

/** Whether something can be reached under a path. */
export async function exists(path: string): Promise<boolean> {
  return (await statsOf(path)) !== null;
}

/**
 * When a disk is gone, a folder made in its place would take the user's files unseen. A save asks this, too, which never
 * waits in line with media.
 */
export async function requireFolder(path: string): Promise<void> {
  await access(path).catch(() => {
    throw noFolder(path);
  });
}

export function noFolder(path: string): Error {
  return new Error(`There is no folder ${path}.`);
}
