import type { TintMatrix } from '#shared/tint/tintMath';
import { addFilters, filterText, matrixStep, matrixValues } from './svgFilters';

const FILTER_ID = 'qz-tint';

let step: Element | null = null;
let shownValues = '';

/** A `filter` style that tints; empty for no tint. There is one picture to tint, and so one filter. */
export function tintCssFilter(matrix: TintMatrix | null): string {
  if (!matrix) return '';
  const rows = matrix.map(([red, green, blue, added]) => [red, green, blue, 0, added]);
  if (!step) {
    const filters = addFilters();
    filters.innerHTML = filterText(FILTER_ID, matrixStep(rows));
    step = filters.querySelector('feColorMatrix');
  }
  const values = matrixValues(rows);
  if (values !== shownValues) step?.setAttribute('values', values);
  shownValues = values;
  return `url(#${FILTER_ID})`;
}
