import { textHash } from '../textHash';
import type { Denoise } from '../types/denoise';
import { liveDenoise } from './liveDenoise';

/** Raised when the same settings come to sound different: copies made before are then not taken for new ones. */
const CLEAN_VERSION = 7;

/**
 * Stands for a cleaned copy of a file, the same in both processes: only what shapes the sound changes it. Null when
 * no noise reduction is heard.
 */
export function cleanAskKey(
  path: string,
  denoise: Denoise | null | undefined,
  removed = false,
): string | null {
  const live = liveDenoise(denoise);
  if (!live) return null;
  const { mode, amount, print, declick, hum } = live;
  const sound = {
    mode,
    amount,
    print: mode === 'learned' ? print : null,
    declick,
    hum: hum === true && mode !== 'voice',
  };
  return textHash(JSON.stringify({ path, sound, removed }));
}

/** The name of the copy's file, which also changes with the source file and with FFmpeg's release. */
export function cleanFileKey(askKey: string, sizeBytes: number, mtimeMs: number, ffmpeg: string): string {
  const source = { v: CLEAN_VERSION, askKey, sizeBytes, mtimeMs: Math.round(mtimeMs), ffmpeg };
  return textHash(JSON.stringify(source));
}
