import { findProgram } from '#desktop/host/programs';
import { NO_FFMPEG } from '#shared/media/noFfmpeg';
import { runProgram } from '../process/runProgram';

/** The FFmpeg program: the one that `VELLOC_FFMPEG` names, else the first on the search path. */
export function findFfmpeg(): string | null {
  return findProgram(process.env.VELLOC_FFMPEG || 'ffmpeg', 'ffmpeg');
}

/** The same with `VELLOC_FFPROBE`. */
export function findFfprobe(): string | null {
  return findProgram(process.env.VELLOC_FFPROBE || 'ffprobe', 'ffprobe');
}

export function getFfmpegPath(): string {
  const path = findFfmpeg();
  if (!path) throw new Error(NO_FFMPEG);
  return path;
}

export function getFfprobePath(): string {
  const path = findFfprobe();
  if (!path) throw new Error(NO_FFMPEG);
  return path;
}

let version: Promise<number> | undefined;

/** How a filter graph in a file is named among FFmpeg's arguments: the old spelling is gone in newer versions. */
export async function graphFileOption(): Promise<string> {
  return (await ffmpegVersion()) < 7 ? '-filter_complex_script' : '-/filter_complex';
}

/** Whether a list of files may say how each of them is to be read. */
export async function listsTakeOptions(): Promise<boolean> {
  return (await ffmpegVersion()) >= 5;
}

function ffmpegVersion(): Promise<number> {
  version ??= readVersion();
  // Whoever installs FFmpeg after a failure needs not start the program again.
  version.catch(() => {
    version = undefined;
  });
  return version;
}

/** Builds from the sources of the day have no number: they count as newer than all others. */
async function readVersion(): Promise<number> {
  let text = '';
  await runProgram(getFfmpegPath(), ['-version'], {
    onOutput: (piece) => {
      text += piece;
    },
  });
  return Number(/^ffmpeg version n?(\d+)\./.exec(text)?.[1] ?? Infinity);
}
