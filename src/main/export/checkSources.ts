import { isAbsolute } from 'node:path';
import type { ExportPlan } from '#shared/types/exportPlan';
import { type FfprobeStream, runFfprobe } from '../ffmpeg/runFfprobe';
import { exists } from '../files/exists';
import { pictureStream } from '../media/streams';
import { toHdColors } from './movieColors';

/**
 * Fails on the first file that cannot be read: FFmpeg would stop in the middle, or never. The answered plan knows
 * what the colours of its movies need.
 */
export async function checkSources(plan: ExportPlan, signal: AbortSignal): Promise<ExportPlan> {
  const read = plan.pictures.filter(({ frames }) => !frames);
  const paths = new Set([...read, ...plan.sounds].map(({ path }) => path));
  const files = await Promise.all(
    [...paths].map(async (path) => [path, await readStreams(path, signal)] as const),
  );
  const movies = new Map(files.map(([path, streams]) => [path, pictureStream(streams)]));
  const pictures = plan.pictures.map((layer) => {
    const movie = layer.isImage ? undefined : movies.get(layer.path);
    return { ...layer, colorFilter: movie ? toHdColors(movie) : null };
  });
  return { ...plan, pictures };
}

async function readStreams(path: string, signal: AbortSignal): Promise<readonly FfprobeStream[]> {
  signal.throwIfAborted();
  if (!isAbsolute(path) || !(await exists(path))) throw new Error(`There is no file ${path}.`);
  return (await runFfprobe(path)).streams ?? [];
}
