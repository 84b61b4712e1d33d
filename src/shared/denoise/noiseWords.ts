import type { Denoise } from '../types/denoise';

/** "50, 100 and 150 Hz". */
function hzList(frequencies: readonly number[]): string {
  const whole = frequencies.map((hz) => String(Math.round(hz)));
  return `${[whole.slice(0, -1).join(', '), ...whole.slice(-1)].filter(Boolean).join(' and ')} Hz`;
}

/** Said of a file in which no noise is heard by itself. */
export const NO_NOISE =
  'no noise was found between the words, so the sound stays as recorded. If you hear some, flag it and press Learn ' +
  'Noise.';

/** The sentence that follows the news of a cleaned copy: which tones are gone, or `none` when they were looked for. */
export function humWords({ hum, mode }: Denoise, hums: readonly number[], none: string): string {
  if (hums.length > 0) return ` Hum notched at ${hzList(hums)}.`;
  return hum && mode !== 'voice' ? ` ${none}` : '';
}
