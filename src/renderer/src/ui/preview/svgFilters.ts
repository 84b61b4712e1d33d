// What the preview's own SVG filters share.

/** An element of the page for filters, which shows nothing itself. */
export function addFilters(): SVGSVGElement {
  document.body.insertAdjacentHTML(
    'beforeend',
    '<svg width="0" height="0" style="position: absolute"></svg>',
  );
  return document.body.lastElementChild as SVGSVGElement;
}

/** Covers just the element, and takes colours as they are stored, or their light. */
export function filterText(id: string, steps: string, takes: 'sRGB' | 'linearRGB' = 'sRGB'): string {
  const place = 'x="0" y="0" width="1" height="1"';
  return `<filter id="${id}" ${place} color-interpolation-filters="${takes}">${steps}</filter>`;
}

/** Rows for red, green and blue: what is taken of each, of what shows through, and what is added. */
export function matrixStep(rows: readonly (readonly number[])[]): string {
  return `<feColorMatrix type="matrix" values="${matrixValues(rows)}"/>`;
}

export function matrixValues(rows: readonly (readonly number[])[]): string {
  return [...rows.flat(), 0, 0, 0, 1, 0].map(short).join(' ');
}

export function short(value: number): string {
  return String(Number(value.toFixed(6)));
}
