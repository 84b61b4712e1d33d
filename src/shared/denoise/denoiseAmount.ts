// What an amount of noise reduction means to each way of taking noise out.

import { clampAmount as clampWithin } from '../amounts';
import { DENOISE_AMOUNT_LIMIT, MAX_REDUCTION_DB, MIN_DB } from '../types/denoise';

export function clampAmount(amount: number): number {
  return clampWithin(DENOISE_AMOUNT_LIMIT, amount);
}

/** How far noise is turned down. */
export function reductionDb(amount: number): number {
  const db = (clampAmount(amount) / DENOISE_AMOUNT_LIMIT.max) * MAX_REDUCTION_DB;
  return Math.max(MIN_DB, Math.round(db * 100) / 100);
}

/** How far noise is turned down where the speech model hears no voice. */
export function voiceReductionDb(amount: number): number {
  return -20 * Math.log10(1 - voiceMix(amount));
}

/** The share of the speech model's sound; the rest is the sound as recorded. */
export function voiceMix(amount: number): number {
  return Math.round((clampAmount(amount) / DENOISE_AMOUNT_LIMIT.max) * 1000) / 1000;
}
