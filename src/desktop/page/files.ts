import type { Connection } from './connection';

/** The absolute path behind a dropped or picked file, or null when no disk file stands behind it. */
export async function pathForFile(_connection: Connection, _file: File): Promise<string | null> {
  throw new Error('not built');
}
