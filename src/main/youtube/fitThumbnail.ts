import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { inRunFolder } from '#desktop/host/runFolders';
import { requireWritten } from '../ffmpeg/hasWritten';
import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfmpegPath } from '../ffmpeg/programs';
import { runProgram } from '../process/runProgram';
import { findReadable } from '../standIns/readable';

const THUMB_MAX_BYTES = 2 * 1024 ** 2;

/** FFmpeg's own scale, from the best on. */
const QUALITIES = [2, 4, 6, 9, 13];

/** At most 1920 pixels on the longer side, and never enlarged. */
const FITTING_SIZE = "scale='if(gt(iw,ih),min(1920,iw),-2)':'if(gt(iw,ih),-2,min(1920,ih))'";

/** Runs the work with a picture that YouTube takes: the file itself, or a smaller copy that is removed afterwards. */
export async function withFittingThumbnail(
  path: string,
  signal: AbortSignal,
  work: (path: string) => Promise<void>,
): Promise<void> {
  if (/\.(?:png|jpe?g)$/i.test(path) && (await stat(path)).size <= THUMB_MAX_BYTES) return work(path);
  const { readPath } = await findReadable(path);
  await inRunFolder('sorvane-thumbnail', async (folder) => {
    const copy = join(folder, 'thumbnail.jpg');
    for (const quality of QUALITIES) {
      await encode(readPath, copy, quality, signal);
      if ((await stat(copy)).size <= THUMB_MAX_BYTES) return await work(copy);
    }
    throw new Error('The thumbnail is too big for YouTube even as a small JPEG.');
  });
}

async function encode(
  source: string,
  destination: string,
  quality: number,
  signal: AbortSignal,
): Promise<void> {
  const args = [
    ...['-y', '-v', 'error', ...mediaInput(source)],
    ...['-vf', FITTING_SIZE, '-q:v', String(quality), '-frames:v', '1', '-update', '1', destination],
  ];
  requireWritten(await runProgram(getFfmpegPath(), args, { signal }));
}
