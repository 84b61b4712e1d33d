const EDGE_ZONE_PX = 16;
const BASE_PX_PER_SEC = 240;
const GAIN_PER_PX = 18;
const MAX_PX_PER_SEC = 6000;

/** How fast the view scrolls for a pointer near the ends of the lanes or past them: further out is faster. */
export function edgeScrollSpeed(x: number, left: number, right: number): number {
  const speed = (beyondPx: number) => Math.min(MAX_PX_PER_SEC, BASE_PX_PER_SEC + GAIN_PER_PX * beyondPx);
  if (x < left + EDGE_ZONE_PX) return -speed(left + EDGE_ZONE_PX - x);
  if (x > right - EDGE_ZONE_PX) return speed(x - (right - EDGE_ZONE_PX));
  return 0;
}
