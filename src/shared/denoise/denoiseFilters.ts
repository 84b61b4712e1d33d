import type { Denoise } from '../types/denoise';

/** Whether there is a copy of only what is taken out: the speech model gives none. */
export function canHearRemoved({ mode, amount }: Denoise): boolean {
  return mode !== 'voice' && amount > 0;
}
