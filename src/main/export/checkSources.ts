import { isAbsolute } from 'node:path';
import type { ExportPlan } from '#shared/types/exportPlan';
import { hdrKind, writeHdrTable } from '../colors/hdrColors';
import { toHdColors } from '../colors/movieColors';
import { type FfprobeStream, runFfprobe } from '../ffmpeg/runFfprobe';
import { exists } from '../files/exists';
import { pictureStream } from '../media/streams';

/**
 * Fails on the first file that cannot be read: FFmpeg would stop in the middle, or never. The answered plan knows
 * what the colours of its movies need. FFmpeg has to work in `folder`, which gets the tables for them.
 */
export async function checkSources(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
): Promise<ExportPlan> {
  const read = plan.pictures.filter(({ frames }) => !frames);
  const paths = new Set([...read, ...plan.sounds].map(({ path }) => path));
  const files = await Promise.all(
    [...paths].map(async (path) => [path, await readStreams(path, signal)] as const),
  );
  const movies = new Map(files.map(([path, streams]) => [path, pictureStream(streams)]));
  const hdrKinds = new Set([...movies.values()].map((movie) => movie && hdrKind(movie)));
  for (const kind of hdrKinds) if (kind) await writeHdrTable(folder, kind);
  const pictures = plan.pictures.map((layer) => {
    const movie = layer.isImage ? undefined : movies.get(layer.path);
    if (!movie) return { ...layer, colorFilter: null };
    return { ...layer, colorFilter: toHdColors(movie), isHdr: hdrKind(movie) !== null };
  });
  return { ...plan, pictures };
}

async function readStreams(path: string, signal: AbortSignal): Promise<readonly FfprobeStream[]> {
  signal.throwIfAborted();
  if (!isAbsolute(path) || !(await exists(path))) throw new Error(`There is no file ${path}.`);
  return (await runFfprobe(path)).streams ?? [];
}
