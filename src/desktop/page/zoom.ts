/** Zooms the whole page; held within 0.25 to 3. */
export function setPageZoom(_factor: number): void {
  throw new Error('not built');
}

/** A pointer's place in an element's own pixels, whatever the page's zoom. */
export function pointIn(
  _element: Element,
  _event: { clientX: number; clientY: number },
): { x: number; y: number } {
  throw new Error('not built');
}
