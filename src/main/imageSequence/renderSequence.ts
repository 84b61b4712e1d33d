/*
 * Turns a folder of pictures into an MP4 beside them. A job is checked, the folder scanned again,
 * the pictures piped through FFmpeg into a part file, and the frames of the result counted.
 * `making` is shared with cancelling and holds the controller whose signal reaches the FFmpeg
 * passes.
 */
import { join } from 'node:path';
import { cleanVideoName, fpsProblem, fpsRate, nameProblem } from '#shared/imageSequence/sequenceRules';
import type { SequenceJob, SequenceProgress, SequenceResult } from '#shared/types/sequence';
import { runFfmpegPass } from '../ffmpeg/runFfmpegPass';
import { freeVideoPath } from '../files/freeNames';
import { fillNewFile } from '../files/partFile';
import { runFfprobe } from '../standIns/readable';
import { pictureStream } from './pictureStream';
import { describePictures, whatIsUnreadable } from './readPictures';
import { scanSequenceFolder } from './scanFolder';
import { sequenceArgs } from './sequenceArgs';

const SHOWN_ERROR_CHARS = 300;

/** The one sequence that is being made. */
let making: AbortController | null = null;

/** Makes one video of a folder's pictures, in that folder and under a free name. */
export async function renderSequence(
  job: SequenceJob,
  onProgress: (progress: SequenceProgress) => void,
): Promise<SequenceResult> {
  // No await comes between this check and setting `making`, so two calls cannot both get past it.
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
    const path = await fillNewFile(
      join(job.folder, `${cleanVideoName(job.name)}.mp4`),
      (partPath) => writeSequence(scan.files, job.fps, partPath, cancel.signal, onProgress),
      freeVideoPath,
    );
    return { ok: true, path, frames: scan.files.length };
  } catch (error) {
    // The signal is asked, not the error: whatever fails after a cancel counts as cancelled.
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
  fps: number,
  outPath: string,
  signal: AbortSignal,
  onProgress: (progress: SequenceProgress) => void,
): Promise<void> {
  const frames = files.length;
  onProgress({ frame: 0, frames });
  const pictures = await describePictures(files);
  const { exitCode, errorText } = await runFfmpegPass(sequenceArgs(fpsRate(fps), pictures, outPath), {
    inputs: [pictureStream(files)],
    // At 25 fps, 2 seconds written is frame 50; rounding must not report more frames than there
    // are.
    onOutSec: (sec) => onProgress({ frame: Math.min(frames, Math.round(sec * fps)), frames }),
    signal,
  });
  // It ends well on a full disk, and when it has passed over pictures that it cannot read.
  const written = exitCode === 0 ? await framesIn(outPath) : 0;
  if (written === 0) throw new Error(`ffmpeg could not make the video: ${shortened(errorText)}`);
  // With 100 files and 98 frames, a second pass over all the pictures finds the first one to name.
  if (written < frames) throw await whatIsUnreadable(files, pictures, signal);
  onProgress({ frame: frames, frames });
}

async function framesIn(path: string): Promise<number> {
  // A file that cannot be probed counts as 0 frames, and so as a failed video.
  const { streams = [] } = await runFfprobe(path).catch(() => ({ streams: [] }));
  return Number(streams[0]?.nb_frames ?? 0);
}

function shortened(errorText: string): string {
  // The last three lines, joined into one.
  return errorText.trim().split('\n').slice(-3).join(' ').slice(0, SHOWN_ERROR_CHARS);
}
