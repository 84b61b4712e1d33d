import type { Denoise } from '../types/denoise';

/** The noise reduction that is heard: null while there is none, it is off, or it would take nothing out. */
export function liveDenoise(denoise: Denoise | null | undefined): Denoise | null {
  if (!denoise?.on) return null;
  if (denoise.amount <= 0 && !denoise.declick) return null;
  if (denoise.mode === 'learned' && !denoise.print) return null;
  return denoise;
}

export function sameDenoise(a: Denoise | null | undefined, b: Denoise | null | undefined): boolean {
  return JSON.stringify(a ?? null) === JSON.stringify(b ?? null);
}
