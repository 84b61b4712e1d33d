/*
 * Keeps the stored effects of known kinds and brings their settings within limits; other keys of
 * the stored value are dropped.
 */
import { clampTo } from '../amounts';
import { isRecord } from '../checks';
import {
  defaultMotionSetting,
  MOTION_KINDS,
  MOTION_LIMITS,
  type MotionDoc,
  type MotionSetting,
} from '../types/motion';

export function clampMotionAmount(what: keyof MotionSetting, value: number): number {
  // NaN and the infinities never reach the clamp: speed becomes 1, an amount its lowest value.
  if (!Number.isFinite(value)) return what === 'speed' ? 1 : MOTION_LIMITS[what].min;
  return clampTo(MOTION_LIMITS[what], value);
}

/** The stored effects within their limits, or null when there is none. */
export function cleanMotion(doc: unknown): MotionDoc | null {
  if (!isRecord(doc)) return null;
  const clean: MotionDoc = {};
  for (const kind of MOTION_KINDS) {
    const stored = doc[kind];
    // A kind that isn't stored stays absent and gets no defaults; those only fill gaps in a stored
    // one.
    if (!isRecord(stored)) continue;
    const usual = defaultMotionSetting(kind);
    const amount = typeof stored.amount === 'number' ? stored.amount : usual.amount;
    const speed = typeof stored.speed === 'number' ? stored.speed : usual.speed;
    clean[kind] = { amount: clampMotionAmount('amount', amount), speed: clampMotionAmount('speed', speed) };
  }
  // An empty record gives null too, so callers have one sign for no effects.
  return Object.keys(clean).length > 0 ? clean : null;
}
