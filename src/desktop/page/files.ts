import { HOST_CALLS } from '../wire/messages';
import type { Connection } from './connection';

/** The host looks a file up by its ticket, in a global map that bears the name of its call. */
const heldFiles = new Map<string, File>();
Object.defineProperty(globalThis, HOST_CALLS.fileInfo, { value: heldFiles });

let lastTicket = 0;

/** The absolute path behind a dropped or picked file, or null when no disk file stands behind it. */
export async function pathForFile(connection: Connection, file: File): Promise<string | null> {
  lastTicket += 1;
  const ticket = String(lastTicket);
  heldFiles.set(ticket, file);
  try {
    return (await connection.call(HOST_CALLS.fileInfo, [ticket])) as string | null;
  } catch {
    return null;
  } finally {
    heldFiles.delete(ticket);
  }
}
