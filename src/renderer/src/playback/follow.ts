// How a playing media element, which keeps its own time, is held to the playhead's: by slight changes of its
// rate, and by a jump only when it is far off.

/** The fastest rate that a media element plays at. */
export const MAX_MEDIA_RATE = 16;
const MIN_MEDIA_RATE = 0.0625;

/** Less than this is left alone. */
export const SYNC_DEADBAND_SEC = 0.04;
/** More than this, at normal speed, is worth the silence of a jump. */
const HARD_SEEK_SEC = 0.75;
/** The change of the rate for each second of drift, and the largest one, as shares of the speed. */
const NUDGE = { gain: 0.5, most: 0.2 };
/** Pictures alone may hurry: nobody hears it, and a short clip would be over before a gentle change has done. */
const SILENT_NUDGE = { gain: 10, most: 0.5 };

export type SyncPlan =
  { readonly kind: 'wait' } | { readonly kind: 'seek' } | { readonly kind: 'rate'; readonly rate: number };

/** Whether an element can play at this rate; faster sound is silent, and faster pictures are parked one by one. */
export function playsNatively(speed: number): boolean {
  return speed <= MAX_MEDIA_RATE;
}

/** `driftSec` is positive when the element is behind. */
export function planSync(driftSec: number, speed: number, seeking: boolean, isSilent = false): SyncPlan {
  if (seeking) return { kind: 'wait' };
  if (Math.abs(driftSec) > HARD_SEEK_SEC * Math.max(1, speed)) return { kind: 'seek' };
  if (Math.abs(driftSec) < SYNC_DEADBAND_SEC) return { kind: 'rate', rate: speed };
  const { gain, most } = isSilent ? SILENT_NUDGE : NUDGE;
  const limit = most * speed;
  const nudge = Math.min(limit, Math.max(-limit, driftSec * gain));
  return { kind: 'rate', rate: Math.min(MAX_MEDIA_RATE, Math.max(MIN_MEDIA_RATE, speed + nudge)) };
}
