// Very fast clips are not sped up but sampled: each second shows and sounds one second of the source at its
// normal rate, and starts further into the file than the one before.

import type { Clip } from '../types/project';
import { SAMPLE_ABOVE_SPEED, SAMPLE_SEC } from '../types/timing';
import { sourceTimeAt } from './clipTime';
import { hasSpeedRamp, type Paced, speedAtOffset } from './speedRamp';

export function isSampled(speed: number): boolean {
  return speed > SAMPLE_ABOVE_SPEED + 1e-9;
}

/** Source seconds between the starts of two chunks. */
export function samplePeriodSec(speed: number): number {
  return SAMPLE_SEC * speed;
}

function sampledSourceOffset(speed: number, offsetSec: number): number {
  if (!isSampled(speed)) return offsetSec * speed;
  const chunk = Math.floor(offsetSec / SAMPLE_SEC);
  return chunk * samplePeriodSec(speed) + (offsetSec - chunk * SAMPLE_SEC);
}

export function clipSampled(clip: Paced): boolean {
  return isSampled(clip.speed) && !hasSpeedRamp(clip);
}

/** The source second that is really shown and heard, where sourceTimeAt names the nominal one. */
export function playedSourceAt(clip: Clip, timelineSec: number): number {
  if (!clipSampled(clip)) return sourceTimeAt(clip, timelineSec);
  return clip.sourceInSec + sampledSourceOffset(clip.speed, timelineSec - clip.timelineStartSec);
}

/** The rate at which a player must run the file. */
export function playRateAt(clip: Clip, timelineSec: number): number {
  return clipSampled(clip) ? 1 : speedAtOffset(clip, timelineSec - clip.timelineStartSec);
}
