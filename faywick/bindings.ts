/*
 * Turns pointer drags into movement of a spinner. The two exported binders differ only in the
 * reading they pass on, which measures the step between two pointer events; bindDrag runs the
 * gesture itself. A press grabs the spinner, each move feeds it the step since the last event, and
 * the end releases it and may count as a tap.
 */
import type { Spinner } from './physics';
import { zoomOf } from './pixels';
import { settings } from './settings';

type Tap = (event: PointerEvent) => void;

/** Drags along one axis of the element move the part under the pointer. */
export function bindLinear(
  element: HTMLElement,
  spinner: Spinner,
  pxPerDetent: number,
  axis: 'x' | 'y',
  onTap?: Tap,
): void {
  const place = (event: PointerEvent) => (axis === 'x' ? event.clientX : event.clientY);
  bindDrag(element, spinner, onTap, {
    travelPx: (from, to) => Math.abs(place(to) - place(from)),
    // Up and left count as positive: at zoom 1 and 48 px per detent, going from y 200 to y 152
    // gives +1.
    detents: (from, to) => (place(from) - place(to)) / zoomOf(element) / pxPerDetent,
  });
}

/** Drags round the element's centre turn the part. */
export function bindRotary(
  element: HTMLElement,
  spinner: Spinner,
  degreesPerDetent: number,
  onTap?: Tap,
): void {
  bindDrag(element, spinner, onTap, {
    travelPx: (from, to) => Math.abs(to.clientX - from.clientX) + Math.abs(to.clientY - from.clientY),
    detents: (from, to) => {
      const turn = angleRound(element, to) - angleRound(element, from);
      // Takes the short way round where the angle jumps: from 179 to -179 degrees is -358, which
      // becomes 2. The minus sign makes clockwise drags negative.
      return -(turn - 360 * Math.round(turn / 360)) / degreesPerDetent;
    },
  });
}

/**
 * Degrees from the centre of the element's box, growing clockwise because y points down on a page.
 */
function angleRound(element: Element, event: PointerEvent): number {
  const box = element.getBoundingClientRect();
  const x = event.clientX - (box.left + box.width / 2);
  const y = event.clientY - (box.top + box.height / 2);
  return (Math.atan2(y, x) * 180) / Math.PI;
}

interface Reading {
  travelPx(from: PointerEvent, to: PointerEvent): number;
  /** How far the spinner turns for this change of the pointer. */
  detents(from: PointerEvent, to: PointerEvent): number;
}

function bindDrag(element: HTMLElement, spinner: Spinner, onTap: Tap | undefined, reading: Reading): void {
  // Otherwise the browser may take a touch drag for scrolling and cancel the pointer.
  element.style.touchAction = 'none';

  element.addEventListener('pointerdown', (press) => {
    if (press.button !== 0 || press.altKey || !press.isPrimary) return;
    const ended = new AbortController();
    const during = { signal: ended.signal };
    let last = press;
    let travelPx = 0;

    const end = (event: PointerEvent) => {
      if (event.pointerId !== press.pointerId) return;
      // Ending removes all listeners of this press first, so the lost capture that follows a
      // pointerup can't release the spinner twice.
      ended.abort();
      spinner.release();
      // Travel adds up over the whole drag, so going far out and back to the start is no tap.
      if (event.type === 'pointerup' && travelPx <= settings.clickDragThreshold) onTap?.(event);
    };
    element.addEventListener(
      'pointermove',
      (event) => {
        if (event.pointerId !== press.pointerId) return;
        travelPx += reading.travelPx(last, event);
        spinner.move(reading.detents(last, event));
        last = event;
      },
      during,
    );
    element.addEventListener('pointerup', end, during);
    element.addEventListener('pointercancel', end, during);
    // An element that leaves the page while held hears no more of its pointer; the document does.
    document.addEventListener('lostpointercapture', end, during);

    element.setPointerCapture(press.pointerId);
    spinner.grab();
  });
}
