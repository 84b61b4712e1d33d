import type { Stats } from 'node:fs';
import { isAbsolute } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { FOLDER_IS_NO_MEDIA, noFile } from '#shared/media/importFaults';
import { anewIfReplaced, noteFiles } from '../files/replaced';

interface Known<T> {
  readonly size: number;
  readonly mtimeMs: number;
  readonly answer: Promise<T>;
}

/**
 * A question about media files, asked again only when a file has changed. It fails when the path is not that of a
 * file.
 */
export function askedOnce<T>(ask: (path: string) => Promise<T>): (path: string) => Promise<T> {
  const known = new Map<string, Known<T>>();
  const askOfOne = async (path: string) => {
    const requireSame = await noteFiles([path]);
    const answer = await ask(path);
    await requireSame();
    return answer;
  };
  const askOnce = async (path: string) => {
    const { size, mtimeMs } = await requireFile(path);
    const before = known.get(path);
    if (before?.size === size && before.mtimeMs === mtimeMs) return before.answer;
    const now: Known<T> = { size, mtimeMs, answer: askOfOne(path) };
    known.set(path, now);
    now.answer.catch(() => {
      if (known.get(path) === now) known.delete(path);
    });
    return now.answer;
  };
  return (path) => anewIfReplaced(() => askOnce(path));
}

/** FFmpeg takes a text that begins with "-" for an option, and fetches what looks like a web address. */
async function requireFile(path: string): Promise<Stats> {
  const found = isAbsolute(path) ? await statsOf(path) : null;
  if (found?.isDirectory()) throw new Error(FOLDER_IS_NO_MEDIA);
  if (!found) throw new Error(noFile(path));
  if (!found.isFile()) throw new Error(`${path} is not a file.`);
  return found;
}
