/** On the timeline. */
export interface TimeRange {
  readonly startSec: number;
  readonly endSec: number;
}

export function frameSec(fps: number): number {
  return 1 / fps;
}

/** The nearest frame, never before the start. */
export function snapToFrame(sec: number, fps: number): number {
  const frame = frameSec(fps);
  return Math.max(0, Math.round(sec / frame) * frame);
}

/** Cuts and flags closer than this are one. */
export function halfFrame(fps: number): number {
  return 0.5 / fps;
}

/** An event that starts this close after the playhead has started: half a frame plus a hair for rounding. */
export function markEps(fps: number): number {
  return halfFrame(fps) + 1e-6;
}
