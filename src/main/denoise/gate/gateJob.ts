import type { NoisePrint } from '#shared/types/denoise';
import type { FileClock } from '#shared/types/media';

/** What a noise gate's thread is started with. */
export interface GateJob {
  readonly ffmpeg: string;
  /** The media file; its first sound is cleaned. */
  readonly path: string;
  readonly clock: FileClock;
  /** The FLAC file to write. The thread never removes it. */
  readonly outPath: string;
  readonly channels: 1 | 2;
  /** For progress alone; 0 when it isn't known. */
  readonly durationSec: number;
  readonly mode: 'steady' | 'learned';
  readonly print: NoisePrint | null;
  readonly amount: number;
  readonly declick: boolean;
  readonly hum: boolean;
  /** Writes only what is taken out. */
  readonly removed: boolean;
}

/** Told how far a job has got, 0 to 1. */
export type Progress = (fraction: number) => void;
