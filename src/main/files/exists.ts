import { statsOf } from '#desktop/host/mediaDisks';

/** Whether something can be reached under a path. */
export async function exists(path: string): Promise<boolean> {
  return (await statsOf(path)) !== null;
}
