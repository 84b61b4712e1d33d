import type { Marker } from '#shared/types/project';
import { TimelineLayout, type TimelineViewport, timeToX, xToTime } from '../layout';

const { headerWidth, rulerHeight } = TimelineLayout;
const HIT_PX = 7;
/** Half the width of a marker's flag. */
export const MARKER_HALF_PX = 5;

export function shownMarkers(markers: readonly Marker[], vp: TimelineViewport, width: number): Marker[] {
  return markers.filter(({ atSec }) => {
    const x = timeToX(atSec, vp);
    return x >= headerWidth - MARKER_HALF_PX && x <= width + MARKER_HALF_PX;
  });
}

/** The nearest marker to a point of the ruler; of two as near the later one, whose flag lies on top. */
export function markerAtRulerPoint(
  markers: readonly Marker[],
  x: number,
  y: number,
  vp: TimelineViewport,
): Marker | null {
  if (y > rulerHeight || x < headerWidth) return null;
  const sec = xToTime(x, vp);
  let nearest: Marker | null = null;
  let reachSec = HIT_PX / vp.pixelsPerSecond;
  for (const marker of markers) {
    const distanceSec = Math.abs(marker.atSec - sec);
    if (distanceSec > reachSec) continue;
    nearest = marker;
    reachSec = distanceSec;
  }
  return nearest;
}
