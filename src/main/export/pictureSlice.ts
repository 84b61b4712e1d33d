// The picture of an edit is made in slices of time, each by a run of FFmpeg. A slice is the plan with a first and a
// last frame: all its times are those of the edit.

import type { FrameSpan } from '#shared/project/frameSpan';
import type { ReadyPlan } from '#shared/types/exportPlan';

export interface PictureSlice extends Omit<ReadyPlan, 'durationSec' | 'sounds'>, FrameSpan {
  /** The time of its first frame. */
  readonly startSec: number;
}

/** With the layers that show in it. */
export function sliceOf(plan: ReadyPlan, { first, end }: FrameSpan, pictures = plan.pictures): PictureSlice {
  return { ...plan, pictures, first, end, startSec: first / plan.fps };
}

export function sliceSec({ first, end, fps }: PictureSlice): number {
  return (end - first) / fps;
}

/**
 * A time of the edit as FFmpeg counts it: from where the slice began, or from where the layer did that a filter belongs
 * to. Every second that is written for a filter passes through here.
 */
export function ffmpegSec(sec: number, beganSec: number): number {
  return sec - beganSec;
}
