import { dirname, join } from 'node:path';
import { type CopyPlan, proxyExtension } from '#shared/media/playability';
import { writeLightTable } from '../colors/lightTables';
import { otherLight, toHdColors } from '../colors/movieColors';
import { cacheKey } from '../ffmpeg/cacheKey';
import { requireWritten } from '../ffmpeg/hasWritten';
import { type PassOptions, runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { fillFile } from '../files/partFile';
import type { FileFacts } from './facts';
import { proxyArgs } from './proxyArgs';

/** Where a file's copy is kept: another name once the file has changed, or copies of it are made in another way. */
export async function copyPathOf(
  folder: string,
  path: string,
  found: FileFacts,
  plan: CopyPlan,
): Promise<string> {
  const making = JSON.stringify(copyArgs(found, plan, ''));
  return join(folder, (await cacheKey(path, making)) + proxyExtension(plan));
}

/** Fails with `FileReplaced` when the copy would be one of another file. */
export async function writeCopy(
  found: FileFacts,
  plan: CopyPlan,
  copyPath: string,
  options: Pick<PassOptions, 'urgency' | 'signal' | 'onOutSec'> = {},
): Promise<void> {
  await fillFile(copyPath, async (partPath) => {
    // A file may change while its copy waits for a turn, which would then be made in vain.
    await found.requireSame();
    const folder = dirname(copyPath);
    const light = found.movie && !keepsStored(plan) && otherLight(found.movie);
    if (light) await writeLightTable(folder, light);
    requireWritten(await runFfmpegPass(copyArgs(found, plan, partPath), { ...options, folder }));
    await found.requireSame();
  });
}

function copyArgs(found: FileFacts, plan: CopyPlan, out: string): string[] {
  const { facts, movie, readPath } = found;
  const colorFilter = movie && toHdColors(movie, { isStored: keepsStored(plan) });
  const clock = facts.video ? found.clock : found.soundClock;
  return proxyArgs(readPath, plan, out, facts.video, colorFilter, clock);
}

function keepsStored(plan: CopyPlan): boolean {
  return plan.mode === 'av' && plan.isStored === true;
}
