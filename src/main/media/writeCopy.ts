import { dirname, join } from 'node:path';
import { type CopyPlan, proxyExtension } from '#shared/media/playability';
import { hdrKind, writeHdrTable } from '../colors/hdrColors';
import { toHdColors } from '../colors/movieColors';
import { getFfmpegPath } from '../ffmpeg/programs';
import { cacheKey } from '../files/fileCache';
import { fillFile } from '../files/partFile';
import { lastLine } from '../process/lastLines';
import { type ProgramOptions, runProgram } from '../process/runProgram';
import type { FileFacts } from './facts';
import { proxyArgs } from './proxyArgs';

/** Where a file's copy is kept: another name once the file has changed. */
export async function copyPathOf(folder: string, path: string, plan: CopyPlan): Promise<string> {
  return join(folder, (await cacheKey(path, '2', JSON.stringify(plan))) + proxyExtension(plan));
}

export async function writeCopy(
  path: string,
  { facts, movie }: FileFacts,
  plan: CopyPlan,
  copyPath: string,
  options: Pick<ProgramOptions, 'signal' | 'onOutput'> = {},
): Promise<void> {
  await fillFile(copyPath, async (partPath) => {
    const folder = dirname(copyPath);
    const hdr = movie && hdrKind(movie);
    if (hdr) await writeHdrTable(folder, hdr);
    const { exitCode, errorText } = await runProgram(
      getFfmpegPath(),
      proxyArgs(path, plan, partPath, facts.video, movie && toHdColors(movie)),
      { ...options, folder, keptErrorChars: 2000 },
    );
    if (exitCode !== 0) throw new Error(lastLine(errorText) || `ffmpeg stopped (${exitCode})`);
  });
}
