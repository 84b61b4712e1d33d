import { stat } from 'node:fs/promises';

/** Whether something can be reached under a path. */
export function exists(path: string): Promise<boolean> {
  return stat(path).then(
    () => true,
    () => false,
  );
}
