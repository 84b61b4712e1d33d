// Volume and cut-off frequencies. Partners keep their own, and no clip moves.

import { findClips } from '#shared/project/clips';
import { isTrackLocked } from '#shared/project/tracks';
import { MIN_HZ, type SoundKey, soundAtOffset } from '#shared/sound/soundLines';
import { type Clip, HIGH_CUT_OFF, LOW_CUT_OFF, MAX_VOLUME, type Project } from '#shared/types/project';
import { shortNumber } from '#shared/words';
import { currentEvent, pinNextEvent } from '../clips/eventValues';

export { MIN_HZ, type SoundKey };
/**
 * A high cut wanted at or above this becomes HIGH_CUT_OFF in settle.
 */
export const MAX_HZ = 20000;
/** The low cut stays at least this far below the high cut. */
const CUT_GAP_HZ = 3;

/** The value that an edit at this time changes. */
export function editSoundAt(clip: Clip, key: SoundKey, timelineSec: number, eps: number): number {
  // Event times count from the clip's start, so the timeline time is shifted before the lookup.
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  // An event need not carry this key. The value is then read from the line at the event's own
  // time, not at the time asked for.
  return event ? (event[key] ?? soundAtOffset(clip, key, event.atSec)) : clip[key];
}

export function setSoundAt(
  project: Project,
  clipIds: readonly string[],
  key: SoundKey,
  timelineSec: number,
  eps: number,
  value: number,
): boolean {
  let changed = false;
  for (const clip of findClips(project, clipIds)) {
    if (isTrackLocked(project, clip.trackId)) continue;
    // The value is settled before the comparison, so pushing further against a limit that is
    // already reached counts as no change.
    const settled = settle(clip, key, timelineSec, eps, value);
    const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
    const target = event ?? clip;
    const present = target[key];
    // An event without a value for this key is written even if the line already passes through the
    // wanted value there.
    if (present !== undefined && Math.abs(present - settled) <= 1e-9) continue;
    // This has to come before the write below, while soundAtOffset still reads the line as it was.
    pinNextEvent(clip, event, key, (offsetSec) => soundAtOffset(clip, key, offsetSec));
    target[key] = settled;
    changed = true;
  }
  return changed;
}

/** Keeps a wanted value within its limits, and the two cuts apart. */
export function settle(clip: Clip, key: SoundKey, timelineSec: number, eps: number, value: number): number {
  // Each cut is limited against the other cut's value at the same time, so the order in which the
  // two are edited matters: the one being edited gives way.
  switch (key) {
    case 'volume':
      return clampVolume(value);
    case 'lowCutHz':
      return lowCutUnder(
        value <= MIN_HZ ? LOW_CUT_OFF : clampHz(value),
        editSoundAt(clip, 'highCutHz', timelineSec, eps),
      );
    case 'highCutHz':
      return highCutOver(
        value >= MAX_HZ ? HIGH_CUT_OFF : clampHz(value),
        editSoundAt(clip, 'lowCutHz', timelineSec, eps),
      );
  }
}

function lowCutUnder(lowCutHz: number, highCutHz: number): number {
  if (lowCutHz <= LOW_CUT_OFF) return LOW_CUT_OFF;
  // With the high cut at 400 Hz, a wanted 500 Hz becomes 397 Hz. A high cut that lies beyond
  // MAX_HZ counts as MAX_HZ, which holds the low cut to 19997 Hz at most.
  const kept = Math.min(lowCutHz, Math.min(highCutHz, MAX_HZ) - CUT_GAP_HZ);
  // Making room can push the value down to MIN_HZ or below, and there the cut is off.
  return kept <= MIN_HZ ? LOW_CUT_OFF : kept;
}

function highCutOver(highCutHz: number, lowCutHz: number): number {
  if (highCutHz >= HIGH_CUT_OFF) return HIGH_CUT_OFF;
  // With the low cut at 400 Hz, a wanted 300 Hz becomes 403 Hz. A low cut that is off counts as
  // MIN_HZ.
  const kept = Math.max(highCutHz, (lowCutHz > LOW_CUT_OFF ? lowCutHz : MIN_HZ) + CUT_GAP_HZ);
  return kept >= MAX_HZ ? HIGH_CUT_OFF : kept;
}

function clampVolume(volume: number): number {
  return Math.min(MAX_VOLUME, Math.max(0, volume));
}

function clampHz(hz: number): number {
  return Math.min(MAX_HZ, Math.max(MIN_HZ, hz));
}

/** "120 Hz", "1.3 kHz". */
export function formatHz(hz: number): string {
  return hz >= 1000 ? `${shortNumber(hz / 1000, 1)} kHz` : `${shortNumber(hz, 0)} Hz`;
}

/** "100 %". */
export function formatVolume(volume: number): string {
  // Volume is a factor, so 0.5 reads as 50 %.
  return `${shortNumber(volume * 100, 0)} %`;
}
