import { clampTo } from '../amounts';
import {
  CHROMA_START,
  type ChromaKey,
  KEY_LIMITS,
  type KeyAmount,
  type KeyMode,
  LUMA_START,
} from '../types/key';

export function keyModeOf({ mode }: Pick<ChromaKey, 'mode'>): KeyMode {
  return mode === 'luma' ? 'luma' : 'chroma';
}

export function keyAmountOf(key: ChromaKey, amount: KeyAmount): number {
  return key[amount] ?? 0;
}

export function clampKeyAmount(amount: KeyAmount, value: number): number {
  return clampTo(KEY_LIMITS[amount], value);
}

/** Colour, spill and choke stay; the other amounts mean something else in each mode and start anew. */
export function withKeyMode(key: ChromaKey, mode: KeyMode): ChromaKey {
  if (keyModeOf(key) === mode) return key;
  const { mode: _, ...others } = key;
  if (mode === 'chroma') return { ...others, ...CHROMA_START };
  return { ...others, ...LUMA_START, mode, core: key.core || LUMA_START.core };
}
