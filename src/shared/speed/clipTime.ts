// How long a clip lasts on the timeline, and which moment of its source plays when.

import type { Clip } from '../types/project';
import { sourceOffsetAt, timelineOffsetFor } from './speedRamp';

export function clipDurationSec(clip: Clip): number {
  return timelineOffsetFor(clip, clip.sourceOutSec - clip.sourceInSec);
}

export function clipEndSec(clip: Clip): number {
  return clip.timelineStartSec + clipDurationSec(clip);
}

export function sourceTimeAt(clip: Clip, timelineSec: number): number {
  return clip.sourceInSec + sourceOffsetAt(clip, timelineSec - clip.timelineStartSec);
}

export function timelineTimeAt(clip: Clip, sourceSec: number): number {
  return clip.timelineStartSec + timelineOffsetFor(clip, sourceSec - clip.sourceInSec);
}

/** Timeline seconds that the file has left when the clip plays on past its end. */
export function fileAfterSec(clip: Clip, fileDurSec: number): number {
  return Math.max(0, timelineOffsetFor(clip, fileDurSec - clip.sourceInSec) - clipDurationSec(clip));
}
