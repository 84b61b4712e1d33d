import type { TimelineOverlay } from '../overlay';

/** A value that stays beside the pointer, clear of its tip. */
export function valueLabelAt(x: number, y: number, text: string): TimelineOverlay['lineLabel'] {
  return { x: x + 12, y: y - 18, text };
}
