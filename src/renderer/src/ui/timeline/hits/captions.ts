import type { TimelineCaptionRef } from '#shared/types/captions';
import { TimelineLayout, type TimelineViewport, timeToX } from '../layout';

const { headerWidth, rulerHeight } = TimelineLayout;

/** The caption line whose tile lies under a point of the strip; of overlapping ones the later. */
export function captionAtPoint(
  refs: readonly TimelineCaptionRef[],
  vp: TimelineViewport,
  x: number,
  y: number,
): TimelineCaptionRef | undefined {
  if (y < rulerHeight || y >= rulerHeight + (vp.captionRow ?? 0) || x < headerWidth) return undefined;
  return refs.findLast(({ cue }) => timeToX(cue.startSec, vp) <= x && x <= timeToX(cue.endSec, vp));
}
