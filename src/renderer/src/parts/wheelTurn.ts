const LINE_PX = 16;
/** Mice send this much for a notch, or more. */
const NOTCH_PX = 50;
/** A pinch arrives as a turn with Ctrl, of as many pixels as the fingers' factor has hundredths in its logarithm. */
const PINCH_PX = 100;

/** How far a wheel was turned, in pixels. */
export function wheelPixels({ deltaY, deltaMode }: WheelEvent, pageHeight: number): number {
  if (deltaMode === WheelEvent.DOM_DELTA_LINE) return deltaY * LINE_PX;
  return deltaMode === WheelEvent.DOM_DELTA_PAGE ? deltaY * pageHeight : deltaY;
}

/**
 * What a turn of the wheel enlarges by when a notch of it enlarges by `step`. Trackpads send many small turns, each
 * worth its part of a notch, and a pinch goes with the fingers.
 */
export function wheelZoom(event: WheelEvent, step: number): number {
  const px = wheelPixels(event, NOTCH_PX);
  const notches = px / (event.ctrlKey ? PINCH_PX * Math.log(step) : NOTCH_PX);
  return step ** -Math.min(1, Math.max(-1, notches));
}
