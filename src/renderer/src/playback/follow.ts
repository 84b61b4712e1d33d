// How a playing media element, which keeps its own time, is held to the playhead's: by slight changes of its
// rate, and by a jump only when it is far off.

/** The fastest rate that a media element plays at. */
export const MAX_MEDIA_RATE = 16;
const MIN_MEDIA_RATE = 0.0625;

/** Less than this is left alone. */
export const SYNC_DEADBAND_SEC = 0.04;
/** More than this, at normal speed, is worth the silence of a jump. */
const HARD_SEEK_SEC = 0.75;
/** Change of the rate for each second of drift. */
const NUDGE_GAIN = 0.5;
/** The largest change, as a share of the speed. */
const MAX_NUDGE = 0.2;

export type SyncPlan =
  { readonly kind: 'wait' } | { readonly kind: 'seek' } | { readonly kind: 'rate'; readonly rate: number };

/** Whether an element can play at this rate; faster sound is silent, and faster pictures are parked one by one. */
export function playsNatively(speed: number): boolean {
  return speed <= MAX_MEDIA_RATE;
}

/** `driftSec` is positive when the element is behind. */
export function planSync(driftSec: number, speed: number, seeking: boolean): SyncPlan {
  if (seeking) return { kind: 'wait' };
  if (Math.abs(driftSec) > HARD_SEEK_SEC * Math.max(1, speed)) return { kind: 'seek' };
  if (Math.abs(driftSec) < SYNC_DEADBAND_SEC) return { kind: 'rate', rate: speed };
  const limit = MAX_NUDGE * speed;
  const nudge = Math.min(limit, Math.max(-limit, driftSec * NUDGE_GAIN));
  return { kind: 'rate', rate: Math.min(MAX_MEDIA_RATE, Math.max(MIN_MEDIA_RATE, speed + nudge)) };
}
