import { isAbsolute } from 'node:path';
import { audioOk, hasAlpha, videoOk } from '#shared/media/playability';
import { fileNameOf } from '#shared/paths';
import type { ExportPlan, FileClock, PictureLayer, SoundItem } from '#shared/types/exportPlan';
import { hdrKind, writeHdrTable } from '../colors/hdrColors';
import { hasDeepColors, toHdColors } from '../colors/movieColors';
import { getFfmpegPath } from '../ffmpeg/programs';
import { type FfprobeStream, runFfprobe } from '../ffmpeg/runFfprobe';
import { exists } from '../files/exists';
import { pixelFormat } from '../media/alpha';
import { indexedCopy } from '../media/indexedCopy';
import { clockOf } from '../media/movieInput';
import { partOf } from '../media/partialFiles';
import { pictureStream, soundStream } from '../media/streams';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';

/** What an export reads of a file. */
interface Source {
  readonly path: string;
  readonly movie: FfprobeStream | undefined;
  /** Where a movie ends that was copied only in part. */
  readonly thereSec: number;
  readonly pictureClock: FileClock;
  readonly soundClock: FileClock;
}

/**
 * Fails on the first file that cannot be read: FFmpeg would stop in the middle, or never. The answered plan reads
 * from files in which every moment is found, and knows what the colours of its movies need. FFmpeg has to work in
 * `folder`, which gets the tables for them.
 */
export async function checkSources(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
): Promise<ExportPlan> {
  const read = plan.pictures.filter(({ frames }) => !frames);
  const seen = new Set(read.flatMap(({ path, isImage }) => (isImage ? [] : path)));
  const heard = new Set(plan.sounds.map(({ path }) => path));
  const paths = new Set([...read.map(({ path }) => path), ...heard]);
  const sources = new Map<string, Source>();
  await Promise.all(
    [...paths].map(async (path) => {
      signal.throwIfAborted();
      if (!isAbsolute(path) || !(await exists(path))) throw new Error(`There is no file ${path}.`);
      if (seen.has(path)) await requirePictures(path, signal);
      if (heard.has(path)) await requireSound(path, signal);
      sources.set(path, await findSource(path, signal));
    }),
  );
  const hdrKinds = new Set([...sources.values()].map(({ movie }) => movie && hdrKind(movie)));
  for (const kind of hdrKinds) if (kind) await writeHdrTable(folder, kind);

  const pictures = plan.pictures.flatMap((layer): PictureLayer | [] => {
    const source = layer.isImage ? undefined : sources.get(layer.path);
    if (!source?.movie) return { ...layer, colorFilter: null };
    if (layer.sourceInSec >= source.thereSec) return [];
    const { path, movie, pictureClock: clock } = source;
    const isHdr = hdrKind(movie) !== null;
    const isDeep = layer.grade !== null && !isHdr && hasDeepColors(movie);
    const alphaCodec = hasAlpha(movie.pix_fmt ?? '') ? { alphaCodec: movie.codec_name ?? '' } : {};
    return { ...layer, path, clock, colorFilter: toHdColors(movie, isDeep), isHdr, isDeep, ...alphaCodec };
  });
  const sounds = plan.sounds.map((sound): SoundItem => {
    const { path, soundClock: clock } = sources.get(sound.path) as Source;
    return { ...sound, path, clock };
  });
  return { ...plan, pictures, sounds };
}

async function findSource(path: string, signal: AbortSignal): Promise<Source> {
  const readPath = await indexedCopy(path, signal);
  const answer = await runFfprobe(readPath);
  const part = await partOf(path).catch(() => null);
  const streams = answer.streams ?? [];
  const picture = pictureStream(streams);
  return {
    path: readPath,
    movie: picture && { ...picture, pix_fmt: pixelFormat(picture) },
    thereSec: part?.thereSec ?? Infinity,
    pictureClock: clockOf(answer, picture),
    soundClock: clockOf(answer, soundStream(streams)),
  };
}

async function requirePictures(path: string, signal: AbortSignal): Promise<void> {
  const { codec_name: codec = '', pix_fmt: pixFmt = '' } =
    pictureStream((await runFfprobe(path)).streams ?? []) ?? {};
  if (!videoOk({ codec, pixFmt })) {
    await requireFrame(path, 'picture', ['-map', '0:V:0', '-frames:v', '1'], signal);
  }
}

async function requireSound(path: string, signal: AbortSignal): Promise<void> {
  const { format, streams = [] } = await runFfprobe(path);
  const codec = soundStream(streams)?.codec_name ?? '';
  if (audioOk({ codec }, format?.format_name ?? '')) return;
  await requireFrame(path, 'sound', ['-map', '0:a:0', '-frames:a', '1'], signal);
}

/** Of what FFmpeg knows no decoder for it would only say so when it stops, and not name the file. */
async function requireFrame(
  path: string,
  what: 'picture' | 'sound',
  frame: readonly string[],
  signal: AbortSignal,
): Promise<void> {
  const args = ['-v', 'error', '-i', path, ...frame, '-f', 'null', '-'];
  const { exitCode, errorText } = await runProgram(getFfmpegPath(), args, { urgency: 'soon', signal });
  if (exitCode === 0) return;
  throw new Error(`The ${what} of ${fileNameOf(path)} cannot be read: ${lastLine(errorText)}`);
}
