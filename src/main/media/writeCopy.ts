import { readdir, stat, utimes } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import { type CopyPlan, proxyExtension } from '#shared/media/playability';
import { hdrKind, writeHdrTable } from '../colors/hdrColors';
import { toHdColors } from '../colors/movieColors';
import { hasWritten } from '../ffmpeg/hasWritten';
import { type PassOptions, runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { cacheKey } from '../files/fileCache';
import { fillFile } from '../files/partFile';
import { dataFolder } from '../folders';
import { lastLine } from '../process/lastLines';
import type { FileFacts } from './facts';
import { proxyArgs } from './proxyArgs';

/** A copy can be made again, but for a long film that takes a while. */
const KEPT_UNUSED_MS = 30 * 24 * 3600 * 1000;

export function copyFolder(): string {
  return join(dataFolder(), 'proxies');
}

/** Where a file's copy is kept: another name once the file has changed. */
export async function copyPathOf(folder: string, path: string, plan: CopyPlan): Promise<string> {
  return join(folder, (await cacheKey(path, '2', JSON.stringify(plan))) + proxyExtension(plan));
}

/** Whether a copy is there. Its time tells when it was last wanted. */
export function findCopy(copyPath: string): Promise<boolean> {
  const now = new Date();
  return utimes(copyPath, now, now).then(
    () => true,
    () => false,
  );
}

/** Removes the copies that no project has wanted for long, and those of files that have changed since. */
export async function sweepCopies(folder: string): Promise<void> {
  // `VELLOC_DATA_DIR` may name a folder where the user has proxies of his own.
  const names = (await readdir(folder).catch(() => [])).filter((name) => /^[0-9a-f]{40}\./.test(name));
  for (const path of names.map((name) => join(folder, name))) {
    const stats = await stat(path).catch(() => null);
    if (stats && Date.now() - stats.mtimeMs > KEPT_UNUSED_MS) await removeQuietly(path);
  }
}

export async function writeCopy(
  path: string,
  { facts, movie }: FileFacts,
  plan: CopyPlan,
  copyPath: string,
  options: Pick<PassOptions, 'signal' | 'onOutSec'> = {},
): Promise<void> {
  await fillFile(copyPath, async (partPath) => {
    const folder = dirname(copyPath);
    const hdr = movie && hdrKind(movie);
    if (hdr) await writeHdrTable(folder, hdr);
    const args = proxyArgs(path, plan, partPath, facts.video, movie && toHdColors(movie));
    const end = await runFfmpegPass(args, { ...options, folder });
    if (!hasWritten(end)) throw new Error(lastLine(end.errorText) || `ffmpeg stopped (${end.exitCode})`);
  });
}
