import { findProgram } from '#desktop/host/programs';
import { NO_FFMPEG } from '#shared/media/noFfmpeg';
import { programVersion } from '../process/programVersion';

/** The FFmpeg program: the one that `VELLOC_FFMPEG` names, else the first on the search path. */
export function findFfmpeg(): string | null {
  return findProgram(process.env.VELLOC_FFMPEG || 'ffmpeg', 'ffmpeg');
}

/** The FFprobe program: the one that `VELLOC_FFPROBE` names, else the first on the search path. */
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

/** How a filter graph in a file is named among FFmpeg's arguments: the old spelling is gone in newer versions. */
export async function graphFileOption(): Promise<string> {
  return (await ffmpegVersion()) < 7 ? '-filter_complex_script' : '-/filter_complex';
}

/** Whether a list of files may say how each of them is to be read. */
export async function listsTakeOptions(): Promise<boolean> {
  return (await ffmpegVersion()) >= 5;
}

/** Builds from the sources of the day have no number: they count as newer than all others. */
export async function ffmpegVersion(): Promise<number> {
  return Number(/^n?(\d+)\./.exec(await versionName())?.[1] ?? Infinity);
}

/**
 * The release that what FFmpeg makes goes by, as in "5.1". Later mends of one leave what is kept as it is; without
 * FFmpeg it is empty.
 */
export async function ffmpegRelease(): Promise<string> {
  const name = await versionName().catch(() => '');
  return /^n?(\d+\.\d+)/.exec(name)?.[1] ?? name;
}

async function versionName(): Promise<string> {
  return /^ffmpeg version (\S+)/m.exec(await programVersion(getFfmpegPath()))?.[1] ?? '';
}
