import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { noFile } from '#shared/media/importFaults';
import type { ForeignText } from '#shared/types/captions';
import { decodeForeignText } from './foreignText';

/** The text of a file that the user chose, without a byte order mark. Reading a pipe might wait for ever. */
export async function readTextFile(path: string): Promise<string> {
  return new TextDecoder().decode(await readWholeFile(path));
}

/** The text of a file that people bring along, which may be old and in another encoding. */
export async function readForeignTextFile(path: string): Promise<ForeignText> {
  return decodeForeignText(await readWholeFile(path));
}

async function readWholeFile(path: string): Promise<Buffer> {
  const found = await stat(path).catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'ENOENT' ? new Error(noFile(path)) : error;
  });
  if (!found.isFile()) throw new Error(`${basename(path)} is not a file.`);
  return readFile(path);
}
