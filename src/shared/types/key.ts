// The key of a video clip: it makes a colour, or what is dark or light, see-through.

import type { AmountLimit } from './grade';

/** Every amount is a whole number within KEY_LIMITS. */
export interface ChromaKey {
  /** Off shows the clip as shot and keeps every setting. */
  enabled: boolean;
  /** #rrggbb in lower case: the screen's colour, or the picked black or white of a luma key. */
  color: string;
  /** Missing on a chroma key. */
  mode?: 'luma';
  /** Percent: how far from the picked colour still goes. */
  tolerance: number;
  /** Percent: the width of the soft edge; 0 is a hard cut. */
  softness: number;
  /** Percent: how much of the screen's cast is taken off what is kept. A luma key leaves colours alone. */
  spill: number;
  /** How far the kept edge is pushed into the subject, in pixels of the movie; missing counts as 0. */
  choke?: number;
  /** Only this many pixels inside the edge are keyed; missing counts as 0, which keys the whole picture. */
  core?: number;
}

export type KeyMode = 'chroma' | 'luma';

export const KEY_AMOUNTS = ['tolerance', 'softness', 'spill'] as const satisfies readonly (keyof ChromaKey)[];
export const KEY_EDGE_AMOUNTS = ['choke', 'core'] as const satisfies readonly (keyof ChromaKey)[];
export type KeyAmount = (typeof KEY_AMOUNTS)[number] | (typeof KEY_EDGE_AMOUNTS)[number];

export const KEY_LIMIT: AmountLimit = { min: 0, max: 100, step: 1 };

export const KEY_LIMITS: Readonly<Record<KeyAmount, AmountLimit>> = {
  tolerance: KEY_LIMIT,
  softness: KEY_LIMIT,
  spill: KEY_LIMIT,
  choke: { min: 0, max: 20, step: 1 },
  core: { min: 0, max: 60, step: 1 },
};

const DEFAULT_KEY_COLOR = '#00b140';

/** What a key starts from when it is switched to a mode. */
export const CHROMA_START = { tolerance: 40, softness: 20 } as const;
export const LUMA_START = { tolerance: 3, softness: 3, core: 20 } as const;

export function defaultChromaKey(color: string = DEFAULT_KEY_COLOR): ChromaKey {
  return { enabled: true, color, ...CHROMA_START, spill: 50 };
}
