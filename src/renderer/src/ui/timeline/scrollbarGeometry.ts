import { TimelineLayout } from './layout';

// The bar along the lanes' bottom covers the edit and half a view of room after it. All times in seconds.

export const SCROLLBAR_HEIGHT = 14;
/** So that a long edit keeps a thumb that can be grabbed. */
const MIN_THUMB_PX = 28;

export function isOnScrollbar(x: number, y: number, surfaceHeight: number): boolean {
  return x >= TimelineLayout.headerWidth && y >= surfaceHeight - SCROLLBAR_HEIGHT;
}

export function contentSec(timelineSec: number, visibleSec: number): number {
  return Math.max(visibleSec, timelineSec + 0.5 * visibleSec);
}

export function maxScrollX(timelineSec: number, visibleSec: number): number {
  return Math.max(0, contentSec(timelineSec, visibleSec) - visibleSec);
}

export function thumbRect(
  scrollX: number,
  visibleSec: number,
  timelineSec: number,
  railX: number,
  railW: number,
): { x: number; width: number } {
  const { rangeSec, travelPx } = thumbTravel(scrollX, visibleSec, timelineSec, railW);
  return {
    x: rangeSec > 0 ? railX + (scrollX / rangeSec) * travelPx : railX,
    width: railW - travelPx,
  };
}

/** How far a drag of the thumb scrolls; 0 when it fills the rail. */
export function secPerThumbPx(
  scrollX: number,
  visibleSec: number,
  timelineSec: number,
  railW: number,
): number {
  const { rangeSec, travelPx } = thumbTravel(scrollX, visibleSec, timelineSec, railW);
  return travelPx > 0 ? rangeSec / travelPx : 0;
}

/** A view that was panned past the content widens it. */
function thumbTravel(scrollX: number, visibleSec: number, timelineSec: number, railW: number) {
  const totalSec = Math.max(contentSec(timelineSec, visibleSec), scrollX + visibleSec);
  const thumbPx = Math.min(railW, Math.max(MIN_THUMB_PX, (visibleSec / totalSec) * railW));
  return { rangeSec: totalSec - visibleSec, travelPx: railW - thumbPx };
}
