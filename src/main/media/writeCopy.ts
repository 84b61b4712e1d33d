import { dirname, join } from 'node:path';
import { type CopyPlan, proxyExtension } from '#shared/media/playability';
import { writeLightTable } from '../colors/lightTables';
import { otherLight, toHdColors } from '../colors/movieColors';
import { hasWritten } from '../ffmpeg/hasWritten';
import { type PassOptions, runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { cacheKey } from '../files/fileCache';
import { fillFile } from '../files/partFile';
import { lastLine } from '../process/lastLines';
import type { FileFacts } from './facts';
import { proxyArgs } from './proxyArgs';

/** Where a file's copy is kept: another name once the file has changed. */
export async function copyPathOf(folder: string, path: string, plan: CopyPlan): Promise<string> {
  return join(folder, (await cacheKey(path, '2', JSON.stringify(plan))) + proxyExtension(plan));
}

export async function writeCopy(
  { facts, movie, readPath, ...clocks }: FileFacts,
  plan: CopyPlan,
  copyPath: string,
  options: Pick<PassOptions, 'urgency' | 'signal' | 'onOutSec'> = {},
): Promise<void> {
  await fillFile(copyPath, async (partPath) => {
    const folder = dirname(copyPath);
    const isStored = plan.mode === 'av' && plan.isStored === true;
    const light = movie && !isStored && otherLight(movie);
    if (light) await writeLightTable(folder, light);
    const colorFilter = movie && toHdColors(movie, { isStored });
    const clock = facts.video ? clocks.clock : clocks.soundClock;
    const args = proxyArgs(readPath, plan, partPath, facts.video, colorFilter, clock);
    const end = await runFfmpegPass(args, { ...options, folder });
    if (!hasWritten(end)) throw new Error(lastLine(end.errorText) || `ffmpeg stopped (${end.exitCode})`);
  });
}
