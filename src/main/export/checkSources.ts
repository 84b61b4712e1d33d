import { isAbsolute } from 'node:path';
import { fileNameOf } from '#shared/paths';
import type { ExportPlan } from '#shared/types/exportPlan';
import { getFfmpegPath } from '../ffmpeg/programs';
import { runFfprobe } from '../ffmpeg/runFfprobe';
import { exists } from '../files/exists';
import { lastLine, runProgram } from '../process/runProgram';
import { looksNumbered, stillInput } from './pictureInputs';

/** Fails on the first file that cannot be read: FFmpeg would stop in the middle, or never. */
export async function checkSources(plan: ExportPlan, signal: AbortSignal): Promise<void> {
  const read = plan.pictures.filter(({ frames }) => !frames);
  const stills = new Set(read.filter(({ isImage }) => isImage).map(({ path }) => path));
  const paths = new Set([...read, ...plan.sounds].map(({ path }) => path));
  await Promise.all([...paths].map((path) => checkFile(path, stills.has(path), signal)));
}

async function checkFile(path: string, isStill: boolean, signal: AbortSignal): Promise<void> {
  signal.throwIfAborted();
  if (!isAbsolute(path) || !(await exists(path))) throw new Error(`There is no file ${path}.`);
  if (!isStill || !looksNumbered(path)) await runFfprobe(path);
  if (isStill) await decodeOnce(path, signal);
}

/** FFmpeg repeats a still picture by reading it again, and would try a damaged one for ever. */
async function decodeOnce(path: string, signal: AbortSignal): Promise<void> {
  let hasFrame = false;
  const onePixel = ['-frames:v', '1', '-vf', 'scale=1:1', '-f', 'rawvideo', 'pipe:1'];
  const { errorText } = await runProgram(getFfmpegPath(), ['-v', 'error', ...stillInput(path), ...onePixel], {
    urgency: 'soon',
    signal,
    onOutput: () => {
      hasFrame = true;
    },
  });
  if (!hasFrame) throw new Error(`${fileNameOf(path)} is damaged: ${lastLine(errorText)}`);
}
