import type { TimelineViewport } from './layout';

export const MIN_PPS = 0.1;
export const MAX_PPS = 1500;
/** The factor of one notch of the wheel. */
export const ZOOM_STEP = 1.15;
/** A playhead that left the view comes back this far inside it, in minor ticks of the ruler. */
export const FOLLOW_MARGIN_TICKS = 3;
export const MINOR_TICKS_PER_MAJOR = 5;

/** Kept clear on each side of a range that is shown, as a share of the width. */
const RANGE_MARGIN = 0.15;
const MIN_MAJOR_TICK_PX = 70;
const TICK_STEPS_SEC = [1 / 30, 0.1, 0.25, 0.5, 1, 2, 5, 10, 15, 30, 60, 120, 300, 600, 900, 1200, 1800];

type View = Pick<TimelineViewport, 'scrollX' | 'pixelsPerSecond'>;

/** The seconds between two labelled ticks of the ruler. */
export function pickTickStep(pixelsPerSecond: number): number {
  return TICK_STEPS_SEC.find((sec) => sec * pixelsPerSecond >= MIN_MAJOR_TICK_PX) ?? 3600;
}

export function minorTickSec(pixelsPerSecond: number): number {
  return pickTickStep(pixelsPerSecond) / MINOR_TICKS_PER_MAJOR;
}

/** The scroll that brings a playhead back into view, on the side from which it moves on; null while it is there. */
export function followScrollX(
  playheadSec: number,
  scrollX: number,
  visibleSec: number,
  marginSec: number,
): number | null {
  const endSec = scrollX + visibleSec;
  if (visibleSec <= 0 || (playheadSec >= scrollX && playheadSec <= endSec)) return null;
  const insideSec = Math.min(marginSec, visibleSec / 4);
  const next = playheadSec > endSec ? playheadSec - insideSec : playheadSec - visibleSec + insideSec;
  return Math.max(0, next);
}

/** Moves playhead and view on by one visible width, within the edit. */
export function pageJump(
  playheadSec: number,
  scrollX: number,
  visibleSec: number,
  durationSec: number,
  forward: boolean,
): { playheadSec: number; scrollX: number } {
  if (!forward) {
    if (playheadSec < visibleSec) return { playheadSec: 0, scrollX: 0 };
    return { playheadSec: playheadSec - visibleSec, scrollX: Math.max(0, scrollX - visibleSec) };
  }
  if (playheadSec + visibleSec <= durationSec) {
    return { playheadSec: playheadSec + visibleSec, scrollX: scrollX + visibleSec };
  }
  const isEndInView = durationSec >= scrollX && durationSec <= scrollX + visibleSec;
  return {
    playheadSec: durationSec,
    scrollX: isEndInView ? scrollX : Math.max(0, durationSec - 0.9 * visibleSec),
  };
}

/** Whether the range shows with some room on each side. */
export function rangeWellInView(
  startSec: number,
  endSec: number,
  view: View,
  visiblePx: number,
  margin = RANGE_MARGIN,
): boolean {
  const visibleSec = visiblePx / view.pixelsPerSecond;
  return (
    Math.min(startSec, endSec) >= view.scrollX + margin * visibleSec &&
    Math.max(startSec, endSec) <= view.scrollX + (1 - margin) * visibleSec
  );
}

/** Shows the range in the middle, with some room on each side. */
export function viewForRange(
  startSec: number,
  endSec: number,
  visiblePx: number,
  minPps: number,
  maxPps: number,
  margin = RANGE_MARGIN,
): View {
  const lengthSec = Math.max(0.001, Math.abs(endSec - startSec));
  const wanted = visiblePx / (lengthSec * (1 + 2 * margin));
  const pixelsPerSecond = Math.min(maxPps, Math.max(minPps, wanted));
  const middleSec = (startSec + endSec) / 2;
  return { pixelsPerSecond, scrollX: Math.max(0, middleSec - visiblePx / 2 / pixelsPerSecond) };
}
