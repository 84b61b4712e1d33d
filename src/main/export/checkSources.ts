import { isAbsolute } from 'node:path';
import type { ExportPlan } from '#shared/types/exportPlan';
import { runFfprobe } from '../ffmpeg/runFfprobe';
import { exists } from '../files/exists';

/** Fails on the first file that cannot be read: FFmpeg would stop in the middle, or never. */
export async function checkSources(plan: ExportPlan, signal: AbortSignal): Promise<void> {
  const read = plan.pictures.filter(({ frames }) => !frames);
  const paths = new Set([...read, ...plan.sounds].map(({ path }) => path));
  await Promise.all([...paths].map((path) => checkFile(path, signal)));
}

async function checkFile(path: string, signal: AbortSignal): Promise<void> {
  signal.throwIfAborted();
  if (!isAbsolute(path) || !(await exists(path))) throw new Error(`There is no file ${path}.`);
  await runFfprobe(path);
}
