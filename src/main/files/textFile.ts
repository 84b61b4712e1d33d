import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';

/** The text of a file that the user chose, without a byte order mark. Reading a pipe might wait for ever. */
export async function readTextFile(path: string): Promise<string> {
  if (!(await stat(path)).isFile()) throw new Error(`${basename(path)} is not a file.`);
  return (await readFile(path, 'utf8')).replace(/^\uFEFF/, '');
}
