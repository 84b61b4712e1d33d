// Volume and cut-off frequencies of a clip over its time on the timeline.

import { blendNumbers, valueLine, valueOnLine } from '../lines/valueLine';
import type { Clip } from '../types/project';
import type { SoundPoint } from '../types/timing';

export const SOUND_KEYS = ['volume', 'lowCutHz', 'highCutHz'] as const satisfies readonly (keyof Clip)[];
export type SoundKey = (typeof SOUND_KEYS)[number];

/** The lowest frequency of the sound settings; a low cut that is off glides as if it stood here. */
export const MIN_HZ = 20;

type Sounding = Pick<Clip, SoundKey | 'events'>;

/** Null when no event sets the key. */
export function soundPoints(clip: Sounding, key: SoundKey): SoundPoint[] | null {
  return valueLine(
    clip.events,
    ({ [key]: value }) => (typeof value === 'number' && value >= 0 ? value : undefined),
    clip[key],
  );
}

export function soundOnLine(key: SoundKey, points: readonly SoundPoint[], atSec: number): number {
  return valueOnLine(points, atSec, (from, to, fraction) => glide(key, from, to, fraction));
}

export function hasSoundRamp(clip: Sounding, key: SoundKey): boolean {
  return soundPoints(clip, key) !== null;
}

export function soundAtOffset(clip: Sounding, key: SoundKey, offsetSec: number): number {
  const points = soundPoints(clip, key);
  return points ? soundOnLine(key, points, offsetSec) : clip[key];
}

export function volumeAtOffset(clip: Sounding, offsetSec: number): number {
  return soundAtOffset(clip, 'volume', offsetSec);
}

/** Volume glides evenly, a frequency in pitch: equal fractions are equal musical intervals. */
export function glide(key: SoundKey, from: number, to: number, fraction: number): number {
  if (fraction <= 0 || from === to) return from;
  if (fraction >= 1) return to;
  if (key === 'volume') return blendNumbers(from, to, fraction);
  const fromHz = from || MIN_HZ;
  const toHz = to || MIN_HZ;
  return fromHz * (toHz / fromHz) ** fraction;
}

/** Whether the clip's volume is above 0 at any time. */
export function everAudible(clip: Sounding): boolean {
  return clip.volume > 0 || clip.events.some(({ volume = 0 }) => volume > 0);
}
