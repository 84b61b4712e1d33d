import { access } from 'node:fs/promises';

/**
 * Whether something can be reached under a path. Saves and recordings ask this, too, which never wait in line with media:
 * for those there is `statsOf`.
 */
export function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  );
}

/** When a disk is gone, a folder made in its place would take the user's files unseen. */
export async function requireFolder(path: string): Promise<void> {
  if (!(await exists(path))) throw noFolder(path);
}

export function noFolder(path: string): Error {
  return new Error(`There is no folder ${path}.`);
}
