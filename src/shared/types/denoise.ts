// A clip's noise reduction, and the cleaned copies of sound files that it is heard through.

/**
 * "steady" learns the noise from the quiet moments of the file, "learned" from the noise print alone,
 * "voice" keeps speech and takes out the rest.
 */
export type DenoiseMode = 'steady' | 'learned' | 'voice';

/** The stretch of a clip's source file that the noise is learned from. */
export interface NoisePrint {
  /** Source seconds, rounded to 1 ms. */
  startSec: number;
  endSec: number;
}

/** Records are compared by their JSON text, so keys are always written in this order. */
export interface Denoise {
  /** Off plays the clip as recorded and keeps every other setting. */
  on: boolean;
  mode: DenoiseMode;
  /** How much is taken out, in percent, within DENOISE_AMOUNT_LIMIT. */
  amount: number;
  /** Stays when the mode changes. */
  print: NoisePrint | null;
  /** Takes out short clicks and pops as well. */
  declick: boolean;
  /** Takes out steady tones as well; missing counts as false. Voice mode ignores it. */
  hum?: boolean;
}

export const DENOISE_AMOUNT_LIMIT = { min: 0, max: 100, step: 5 } as const;

const DEFAULT_DENOISE_AMOUNT = 50;

/** The shortest and longest noise print taken from flags, and the length of one picked automatically. */
export const MIN_PRINT_SEC = 0.2;
export const MAX_PRINT_SEC = 5;
export const AUTO_PRINT_SEC = 0.5;

/** What is taken off the noise at amount 100. */
export const MAX_REDUCTION_DB = 30;

/** The least reduction that an amount stands for. */
export const MIN_DB = 0.01;

export function defaultDenoise(): Denoise {
  return { on: true, mode: 'steady', amount: DEFAULT_DENOISE_AMOUNT, print: null, declick: false };
}

export interface CleanRequest {
  /** The media file. */
  path: string;
  denoise: Denoise;
  /** True for the copy that holds only what noise reduction takes out. */
  removed: boolean;
}

/** What a file was cleaned of. */
export interface FoundNoise {
  /** False where no noise is heard by itself, as behind a noise gate: such a sound is left as it is. */
  hasNoise: boolean;
  /** The hum tones that were notched out, in Hz. */
  hums: number[];
}

export type CleanResult =
  | ({
      ok: true;
      askKey: string;
      /** The cleaned copy. */
      path: string;
    } & FoundNoise)
  | {
      ok: false;
      /** Empty when noise reduction is off. */
      askKey: string;
      why: string;
    };

export interface CleanProgress {
  askKey: string;
  /** 0 to 1. */
  fraction: number;
}
