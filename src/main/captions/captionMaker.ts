/*
 * Runs one transcription at a time and turns its end into a status, so that a failed or canceled
 * job doesn't throw at the caller. The running job's controller is the shared state: `make` sets
 * it, `cancel` aborts it, and another `make` is turned away while it is there.
 */
import type { CaptionsProgress, CaptionsResult, WhisperModel } from '#shared/types/captions';
import { reasonOf } from '../process/lastLines';
import { transcribe } from './transcribe';

/** Makes captions for one file at a time. */
export class CaptionMaker {
  readonly #whisperRoot: string;
  #running: AbortController | null = null;

  constructor(whisperRoot: string) {
    this.#whisperRoot = whisperRoot;
  }

  async make(
    mediaPath: string,
    model: WhisperModel,
    onProgress: (progress: CaptionsProgress) => void,
  ): Promise<CaptionsResult> {
    if (this.#running) {
      return { status: 'failed', message: 'Captions are already being made for another file.' };
    }
    const job = new AbortController();
    const { signal } = job;
    // Set before the first await, so two calls can't both get past the check above.
    this.#running = job;
    try {
      const speech = await transcribe({
        whisperRoot: this.#whisperRoot,
        mediaPath,
        model,
        signal,
        onProgress: byPercent(onProgress),
      });
      return { status: 'done', ...speech };
    } catch (error) {
      return signal.aborted
        ? { status: 'canceled' }
        : { status: 'failed', message: reasonOf(error as Error) };
    } finally {
      // A canceled job keeps its place until `transcribe` has ended; a new one asked for sooner is
      // refused.
      this.#running = null;
    }
  }

  cancel(): void {
    this.#running?.abort();
  }
}

/** A download tells of every piece that comes. */
function byPercent(tell: (progress: CaptionsProgress) => void): (progress: CaptionsProgress) => void {
  let told = '';
  return (progress) => {
    // Fractions 0.421 and 0.424 both give "listening 42", so the second isn't told. With the phase
    // in it, a new phase is told even at the same percent.
    const now = `${progress.phase} ${Math.round(100 * progress.fraction)}`;
    if (now !== told) tell(progress);
    told = now;
  };
}
