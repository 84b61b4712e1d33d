import { reductionDb } from '#shared/denoise/denoiseAmount';

export const SAMPLE_RATE = 48000;
/** Samples of a frame, and from the start of one to the next. */
export const FRAME = 2048;
export const HOP = FRAME / 4;

/** Quieter stretches are silence as 16 bits hold it, not noise. */
export const SILENT_RMS = 4e-5;

/** Stands for no power at all where that would have no logarithm, and no other would be a multiple of it. */
export const LEAST_POWER = 1e-20;

/** By how much a frame's neighbours decide with it. */
export const TIME_KERNEL = [1 / 9, 2 / 9, 3 / 9, 2 / 9, 1 / 9] as const;

export function hann(size: number): Float64Array {
  return new Float64Array(size).map((_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / size));
}

/** What overlapping frames add up to that were weighted by the window twice. */
export function olaGain(window: Float64Array, hop: number): number {
  return window.reduce((sum, weight, i) => (i % hop === 0 ? sum + weight ** 2 : sum), 0);
}

/** What is left of a bin that holds only noise. */
export function floorGain(amount: number): number {
  return amount <= 0 ? 1 : 10 ** (-reductionDb(amount) / 20);
}

export function rmsOf(samples: Float32Array | Float64Array): number {
  let sum = 0;
  for (let i = 0; i < samples.length; i += 1) sum += (samples[i] as number) ** 2;
  return Math.sqrt(sum / Math.max(1, samples.length));
}
