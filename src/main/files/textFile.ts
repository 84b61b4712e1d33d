import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { noFile } from '#shared/media/importFaults';

/** The text of a file that the user chose, without a byte order mark. Reading a pipe might wait for ever. */
export async function readTextFile(path: string): Promise<string> {
  return new TextDecoder().decode(await readWholeFile(path));
}

/** The same for files that people bring along: older programs write them in Windows' own alphabet or as UTF-16. */
export async function readForeignTextFile(path: string): Promise<string> {
  const bytes = await readWholeFile(path);
  const mark = bytes.toString('hex', 0, 2);
  if (mark === 'fffe' || mark === 'feff') {
    return new TextDecoder(mark === 'fffe' ? 'utf-16le' : 'utf-16be').decode(bytes);
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    // Read in one piece, Node.js 20 takes its quotation marks and dashes for control characters.
    return new TextDecoder('windows-1252').decode(bytes, { stream: true });
  }
}

async function readWholeFile(path: string): Promise<Buffer> {
  const found = await stat(path).catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'ENOENT' ? new Error(noFile(path)) : error;
  });
  if (!found.isFile()) throw new Error(`${basename(path)} is not a file.`);
  return readFile(path);
}
