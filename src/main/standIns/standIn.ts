import { join } from 'node:path';
import { cacheKey } from '../ffmpeg/cacheKey';
import { requireWritten } from '../ffmpeg/hasWritten';
import { type PassOptions, runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { copyFolder, findCopy } from '../files/copyFolder';
import { fillFile } from '../files/partFile';
import { noteFiles } from '../files/replaced';

/** The path of a copy that FFmpeg reads right where it can't read the file. Made once, and again when the file changes. */
export async function standIn(
  path: string,
  ending: string,
  write: (partPath: string) => Promise<void>,
): Promise<string> {
  const requireSame = await noteFiles([path]);
  const copyPath = join(copyFolder(), `${await cacheKey(path, 'stand-in 3')}${ending}`);
  if (await findCopy(copyPath)) return copyPath;
  await fillFile(copyPath, async (part) => {
    await write(part);
    await requireSame();
  });
  return copyPath;
}

/** Runs FFmpeg, and fails unless it has written all of its output. */
export async function writeWithFfmpeg(args: readonly string[], options: PassOptions = {}): Promise<void> {
  requireWritten(await runFfmpegPass(['-y', '-v', 'error', ...args], options));
}
