import { isAbsolute } from 'node:path';
import { statsOf } from '#desktop/host/mediaDisks';
import { takesStoredColors } from '#shared/grade/activeGrade';
import { audioOk, hasAlpha, videoOk } from '#shared/media/playability';
import { fileNameOf } from '#shared/paths';
import type { Film, FilmColors, PlannedFilm } from '#shared/types/exportLayer';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { ColorGrade } from '#shared/types/grade';
import type { FileClock } from '#shared/types/media';
import type { SoundItem } from '#shared/types/soundItem';
import { tableName, writeLightTable } from '../colors/lightTables';
import { hasDeepColors, otherLight, toHdColors } from '../colors/movieColors';
import type { FfprobeStream } from '../ffmpeg/askFfprobe';
import { getFfmpegPath } from '../ffmpeg/programs';
import { pictureStream, soundStream } from '../ffmpeg/streams';
import { pixelFormat } from '../media/alpha';
import { indexedCopy } from '../media/indexedCopy';
import { clockOf } from '../media/movieInput';
import { partOf } from '../media/partialFiles';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { findReadable, runFfprobe } from '../standIns/readable';

/** What an export reads of a file. */
interface Source {
  readonly path: string;
  readonly movie: FfprobeStream | undefined;
  /** Where a movie ends that was copied only in part. */
  readonly thereSec: number;
  readonly pictureClock: FileClock;
  readonly soundClock: FileClock;
}

/** What an export knows of its films and sounds once their files were read. */
export interface CheckedSources {
  readonly sounds: SoundItem[];
  /** Null for a film that ends before the layer begins, as it was copied only in part. */
  readonly film: (layer: PlannedFilm) => Pick<Film, 'path' | 'clock' | 'colors' | 'alphaCodec'> | null;
}

/**
 * Fails on the first file that cannot be read: FFmpeg would stop in the middle, or never. The answered files are those
 * in which every moment is found. FFmpeg has to work in `folder`, which gets the tables for the colours of films.
 */
export async function checkSources(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
): Promise<CheckedSources> {
  const read = plan.pictures.filter((layer) => layer.kind !== 'strip');
  const seen = new Set(read.flatMap(({ path, kind }) => (kind === 'film' ? path : [])));
  const heard = new Set(plan.sounds.map(({ path }) => path));
  const paths = new Set([...read.map(({ path }) => path), ...heard]);
  const sources = new Map<string, Source>();
  await Promise.all(
    [...paths].map(async (path) => {
      signal.throwIfAborted();
      if (!isAbsolute(path) || !(await statsOf(path))) throw new Error(`There is no file ${path}.`);
      if (seen.has(path)) await requirePictures(path, signal);
      if (heard.has(path)) await requireSound(path, signal);
      sources.set(path, await findSource(path, signal));
    }),
  );
  const films = [...seen].map((path) => sources.get(path)?.movie);
  const lights = films.flatMap((movie) => (movie && otherLight(movie)) ?? []);
  const tables = new Map(lights.map((light) => [tableName(light), light]));
  for (const light of tables.values()) await writeLightTable(folder, light);

  const sounds = plan.sounds.map((sound): SoundItem => {
    const { path, soundClock: clock } = sources.get(sound.path) as Source;
    return { ...sound, path, clock };
  });
  const film: CheckedSources['film'] = (layer) => {
    const { path, movie, thereSec, pictureClock: clock } = sources.get(layer.path) as Source;
    if (!movie || layer.stretch.sourceInSec >= thereSec) return null;
    const alphaCodec = hasAlpha(movie.pix_fmt ?? '') ? (movie.codec_name ?? '') : null;
    return { path, clock, colors: filmColors(movie, layer.grade), alphaCodec };
  };
  return { sounds, film };
}

function filmColors(movie: FfprobeStream, grade: ColorGrade | null): FilmColors {
  const isStored = takesStoredColors(grade);
  const hasOtherLight = !isStored && otherLight(movie) !== null;
  const isDeep = grade !== null && !hasOtherLight && hasDeepColors(movie);
  return { toHd: toHdColors(movie, { isDeep, isStored }), hasOtherLight, isDeep };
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
    pictureClock: await clockOf(answer, picture),
    soundClock: await clockOf(answer, soundStream(streams)),
  };
}

async function requirePictures(path: string, signal: AbortSignal): Promise<void> {
  const { readPath, streams = [] } = await findReadable(path);
  const picture = pictureStream(streams);
  const { codec_name: codec = '', pix_fmt: pixFmt = '' } = picture ?? {};
  if (!videoOk({ codec, pixFmt })) {
    await requireFrame(path, picture && readPath, 'picture', ['-map', '0:V:0', '-frames:v', '1'], signal);
  }
}

async function requireSound(path: string, signal: AbortSignal): Promise<void> {
  const { readPath, format, streams = [] } = await findReadable(path);
  const sound = soundStream(streams);
  const codec = sound?.codec_name ?? '';
  if (audioOk({ codec }, format?.format_name ?? '')) return;
  await requireFrame(path, sound && readPath, 'sound', ['-map', '0:a:0', '-frames:a', '1'], signal);
}

/**
 * Where FFmpeg has no decoder for a stream, the export itself would fail late, and without the file's name. Why a track was
 * left out of the copy that stands in for a file is told by the file itself.
 */
async function requireFrame(
  path: string,
  readPath: string | undefined,
  what: 'picture' | 'sound',
  frame: readonly string[],
  signal: AbortSignal,
): Promise<void> {
  const args = ['-v', 'error', '-i', readPath ?? path, ...frame, '-f', 'null', '-'];
  const { exitCode, errorText } = await runProgram(getFfmpegPath(), args, { urgency: 'soon', signal });
  if (exitCode === 0) return;
  throw new Error(`The ${what} of ${fileNameOf(path)} cannot be read: ${lastLine(errorText)}`);
}
