const MIN_ZOOM = 0.25;
const MAX_ZOOM = 3;

let pageZoom = 1;

/** Zooms the whole page; held within 0.25 to 3. */
export function setPageZoom(factor: number): void {
  if (!Number.isFinite(factor)) return;
  pageZoom = Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, factor));
  document.documentElement.style.zoom = String(pageZoom);
}

/**
 * A pointer's place in an element's own pixels, whatever the page's zoom: something laid at this `left` and
 * `top` inside the element is under the pointer.
 */
export function pointIn(
  element: Element,
  event: { clientX: number; clientY: number },
): { x: number; y: number } {
  const box = element.getBoundingClientRect();
  return {
    x: (event.clientX - box.left) / pageZoom - element.clientLeft + element.scrollLeft,
    y: (event.clientY - box.top) / pageZoom - element.clientTop + element.scrollTop,
  };
}
