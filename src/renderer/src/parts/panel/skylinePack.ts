interface Size {
  readonly width: number;
  readonly height: number;
  /** Where it has to stand; as well as it fits when nothing is told. */
  readonly x?: number | undefined;
}

interface PackedPlace {
  readonly x: number;
  readonly y: number;
}

/** A stretch of the line above which everything is taken. */
interface Step {
  readonly x: number;
  readonly endX: number;
  readonly y: number;
}

/** Measured sizes are not exact: less than this apart is the same. */
const SAME_PX = 0.5;

/**
 * Places boxes one after another, each as high up as it fits: beside a short one before it goes under the tallest. What
 * is higher by no more than a gap counts as high, and there a box goes as far left as it can. One wider than the panel
 * stands at the left edge.
 */
export function skylinePack(
  boxes: readonly Size[],
  width: number,
  gapX: number,
  gapY: number,
): { places: PackedPlace[]; height: number } {
  let skyline: Step[] = [{ x: 0, endX: Math.max(1, width), y: 0 }];
  const places = boxes.map((box) => {
    const place = highestPlace(skyline, box, width, gapX, gapY);
    const taken = { x: place.x, endX: place.x + box.width + gapX, y: place.y + box.height + gapY };
    skyline = raise(skyline, taken);
    return place;
  });
  const height = Math.max(0, ...boxes.map((box, at) => (places[at]?.y ?? 0) + box.height));
  return { places, height };
}

/**
 * The gap belongs to the box: what stands to its right keeps it, too. Where a box would begin a little left of the one
 * above it, the two are put in line.
 */
function highestPlace(
  skyline: readonly Step[],
  { width: boxWidth, x: ownX }: Size,
  width: number,
  gapX: number,
  gapY: number,
): PackedPlace {
  const placeAt = (x: number): PackedPlace => {
    const under = skyline.filter((step) => step.x < x + boxWidth + gapX && step.endX > x);
    return { x, y: Math.max(0, ...under.map(({ y }) => y)) };
  };
  if (ownX !== undefined) return placeAt(ownX);
  let best = placeAt(0);
  for (const { x } of skyline) {
    if (x + boxWidth > width + SAME_PX) continue;
    const place = placeAt(x);
    const isInLine = x - best.x <= 2 * gapX && place.y < best.y + SAME_PX;
    if (place.y < best.y - gapY || isInLine) best = place;
  }
  return best;
}

function raise(skyline: readonly Step[], taken: Step): Step[] {
  const left = skyline.map((step) => ({ ...step, endX: Math.min(step.endX, taken.x) }));
  const right = skyline.map((step) => ({ ...step, x: Math.max(step.x, taken.endX) }));
  return [...left, taken, ...right].filter(({ x, endX }) => endX > x);
}
