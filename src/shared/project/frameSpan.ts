// Which frames of the finished picture a stretch of time covers: those whose time lies within it.

/** Whole frames from the start of the edit; the end frame is the first one after the stretch. */
export interface FrameSpan {
  first: number;
  end: number;
}

/** A time this close after a frame, in frames, still belongs to it: times are sums of rounded ones. */
const SLACK = 1e-4;

export function frameSpan(
  { startSec, durSec }: { startSec: number; durSec: number },
  fps: number,
): FrameSpan {
  return {
    first: frameFrom(startSec, fps),
    end: frameFrom(startSec + durSec, fps),
  };
}

/** The frame that shows at a time. */
export function frameAt(sec: number, fps: number): number {
  return Math.floor(sec * fps + SLACK);
}

/** The first frame at or after a time. */
export function frameFrom(sec: number, fps: number): number {
  return Math.ceil(sec * fps - SLACK);
}
