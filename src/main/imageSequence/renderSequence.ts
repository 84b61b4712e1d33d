import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { cleanVideoName, fpsProblem, fpsRate, nameProblem } from '#shared/imageSequence/sequenceRules';
import type { SequenceJob, SequenceProgress, SequenceResult } from '#shared/types/sequence';
import { plural } from '#shared/words';
import { freeVideoPath } from '../export/freeNames';
import { runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { runFfprobe } from '../ffmpeg/runFfprobe';
import { fillFile } from '../files/partFile';
import { removeFolder } from '../files/removal';
import { noteUnfinished } from '../files/unfinished';
import { scanSequenceFolder } from './scanFolder';
import { concatList, type SequencePictures, sequenceArgs } from './sequenceArgs';

const SHOWN_ERROR_CHARS = 300;

/** The one sequence that is being made. */
let making: AbortController | null = null;

/** Makes one video of a folder's pictures, in that folder and under a free name. */
export async function renderSequence(
  job: SequenceJob,
  onProgress: (progress: SequenceProgress) => void,
): Promise<SequenceResult> {
  if (making) {
    return { ok: false, why: 'A sequence is already being made. Wait for it, or cancel it.' };
  }
  const problem = fpsProblem(job.fps) || nameProblem(job.name);
  if (problem) return { ok: false, why: problem };
  const cancel = new AbortController();
  making = cancel;
  try {
    const scan = await scanSequenceFolder(job.folder);
    if (!scan.ok) return { ok: false, why: scan.why };
    const path = freeVideoPath(join(job.folder, `${cleanVideoName(job.name)}.mp4`));
    await fillFile(path, (partPath) =>
      writeSequence(scan.files, scan.ext, job.fps, partPath, cancel.signal, onProgress),
    );
    return { ok: true, path, frames: scan.files.length };
  } catch (error) {
    if (cancel.signal.aborted) return { ok: false, why: 'Cancelled.', cancelled: true };
    return { ok: false, why: (error as Error).message };
  } finally {
    making = null;
  }
}

export function cancelSequence(): void {
  making?.abort();
}

async function writeSequence(
  files: readonly string[],
  type: string,
  fps: number,
  outPath: string,
  signal: AbortSignal,
  onProgress: (progress: SequenceProgress) => void,
): Promise<void> {
  const frames = files.length;
  const workFolder = await mkdtemp(join(tmpdir(), 'sorvane-sequence-'));
  await using _note = await noteUnfinished(workFolder);
  try {
    const listPath = join(workFolder, 'frames.txt');
    await writeFile(listPath, concatList(files));
    const size = await sizeOf(files[0] as string);
    onProgress({ frame: 0, frames });
    const { exitCode, errorText } = await runFfmpegPass(
      sequenceArgs(listPath, fpsRate(fps), { ...size, type }, outPath),
      { signal, onOutSec: (sec) => onProgress({ frame: Math.min(frames, Math.round(sec * fps)), frames }) },
    );
    if (exitCode !== 0) throw new Error(`ffmpeg could not make the video: ${shortened(errorText)}`);
    await requireFrames(outPath, frames, errorText);
    onProgress({ frame: frames, frames });
  } finally {
    await removeFolder(workFolder);
  }
}

async function sizeOf(path: string): Promise<Pick<SequencePictures, 'width' | 'height'>> {
  const { streams = [] } = await runFfprobe(path);
  const { width = 0, height = 0 } = streams[0] ?? {};
  if (width > 0 && height > 0) return { width, height };
  throw new Error(`${path} is no picture that can be read.`);
}

/** FFmpeg passes over pictures that it cannot read, and ends well. */
async function requireFrames(path: string, frames: number, errorText: string): Promise<void> {
  const { streams = [] } = await runFfprobe(path);
  const written = Number(streams[0]?.nb_frames ?? 0);
  if (written >= frames) return;
  throw new Error(`Only ${written} of ${plural(frames, 'picture')} could be read. ${shortened(errorText)}`);
}

function shortened(errorText: string): string {
  return errorText.trim().split('\n').slice(-3).join(' ').slice(0, SHOWN_ERROR_CHARS);
}
