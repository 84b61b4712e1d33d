import { readFile } from 'node:fs/promises';

/** What a file of the program's own holds; undefined when it is missing or damaged. */
export async function readJsonFile(path: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(path, 'utf8'));
  } catch {
    return undefined;
  }
}
