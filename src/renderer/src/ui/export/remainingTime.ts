import type { ExportProgress } from '#shared/types/exportJob';

/** From this share of the work on, or after so many seconds of it, its speed tells how long the rest takes. */
const FORESEEABLE = 0.02;
const STEADY_SEC = 5;
/** Less counts as nothing yet: FFmpeg tells of a few microseconds as soon as it begins. */
const WRITTEN_SEC = 0.1;

/** Foretells the end of an export by how fast it is since it began to write. */
export class RemainingTime {
  #start = { elapsedSec: 0, fraction: 0 };

  /** To be asked at every step. Null while that can't be told. */
  after({ phase, outSec, fraction, elapsedSec }: ExportProgress): number | null {
    if (phase !== 'write' || outSec < WRITTEN_SEC || elapsedSec < this.#start.elapsedSec) {
      // Cleaned sounds and effects are made before, and fill a bar of their own.
      const isBefore = phase === 'noise' || phase === 'effects';
      this.#start = { elapsedSec, fraction: isBefore ? 0 : fraction };
      return null;
    }
    const tookSec = elapsedSec - this.#start.elapsedSec;
    const done = fraction - this.#start.fraction;
    if (done <= 0 || fraction >= 1 || (done <= FORESEEABLE && tookSec < STEADY_SEC)) return null;
    return (tookSec * (1 - fraction)) / done;
  }
}
