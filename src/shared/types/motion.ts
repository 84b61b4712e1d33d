// The motion effects of a still picture, each on when the document has an entry for it.

import type { AmountLimit } from './grade';

/** Never empty: a picture without effects has no document. */
export type MotionDoc = Partial<Record<MotionKind, MotionSetting>>;

/** Both stay within MOTION_LIMITS. */
export interface MotionSetting {
  /** Percent. */
  amount: number;
  /** A factor on the effect's own pace. */
  speed: number;
}

export const MOTION_GROUPS = {
  loop: ['pulse', 'heartbeat', 'float', 'spin', 'flip', 'shake'],
  light: ['shine', 'glow', 'glitch', 'flicker', 'scanlines'],
  intro: ['slam', 'wipe'],
} as const;

export const MOTION_KINDS = [...MOTION_GROUPS.loop, ...MOTION_GROUPS.light, ...MOTION_GROUPS.intro] as const;
export type MotionKind = (typeof MOTION_KINDS)[number];

export const MOTION_LIMITS: Readonly<Record<keyof MotionSetting, AmountLimit>> = {
  amount: { min: 0, max: 100, step: 1 },
  speed: { min: 0.1, max: 4, step: 0.05 },
};

const DEFAULT_AMOUNT: Readonly<Record<MotionKind, number>> = {
  pulse: 40,
  heartbeat: 50,
  float: 40,
  spin: 25,
  flip: 25,
  shake: 30,
  shine: 60,
  glow: 50,
  glitch: 50,
  flicker: 50,
  scanlines: 40,
  slam: 50,
  wipe: 60,
};

export function defaultMotionSetting(kind: MotionKind): MotionSetting {
  return { amount: DEFAULT_AMOUNT[kind], speed: 1 };
}
