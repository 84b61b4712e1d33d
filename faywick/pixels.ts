/**
 * Pointer positions and boxes come in window pixels; `left`, `top` and transforms are in the page's own pixels,
 * which its zoom makes larger or smaller.
 */
export function zoomOf(element: Element): number {
  if (element.currentCSSZoom) return element.currentCSSZoom;
  const page = document.documentElement;
  return Number.parseFloat(page.style.zoom) || 1;
}
