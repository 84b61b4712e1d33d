import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readdir, readFile, rmdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import { programVersion } from '../process/programVersion';
import { findCopy, isUnused } from './copyFolder';
import { SharedJobs } from './fileCache';
import { fillFile } from './partFile';

/** All that a kept file is made from. */
export interface Making {
  /** What makes it. Its version counts, too. */
  readonly program: string;
  readonly options: readonly string[];
  /** Files whose content shapes it: what is read, and the code of whatever is done to it afterwards. */
  readonly sources?: readonly string[];
}

const jobs = new SharedJobs<void>();

/** The path of a file that is made at the first wish and kept, until anything that it is made from has changed. */
export async function keepFile(
  folder: string,
  name: string,
  making: Making,
  make: (partPath: string) => Promise<unknown>,
): Promise<string> {
  const place = join(folder, await markOf(making));
  const path = join(place, name);
  if (!existsSync(path)) {
    await jobs.run(path, () => fillFile(path, async (part) => void (await make(part))));
    await removeUnused(folder, name);
  }
  // Its time tells from now on that it was wanted.
  await findCopy(place);
  return path;
}

/** What was made earlier may still be wanted, by another version of the program or of the tests. */
async function removeUnused(folder: string, name: string): Promise<void> {
  for (const place of (await readdir(folder)).map((mark) => join(folder, mark))) {
    if (!(await isUnused(place))) continue;
    await removeQuietly(join(place, name));
    await rmdir(place).catch(() => {});
  }
}

async function markOf({ program, options, sources = [] }: Making): Promise<string> {
  const read = async (source: string) => [basename(source), await readFile(source, 'base64')];
  const all = [await programVersion(program), options, await Promise.all(sources.map(read))];
  return createHash('sha256').update(JSON.stringify(all)).digest('hex').slice(0, 12);
}
