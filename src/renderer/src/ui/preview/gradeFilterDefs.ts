// Grades of basic amounts alone are shown by the browser's own styling, as SVG filters.

import { type BasicAmounts, gradeStages } from '#shared/grade/gradeMath';
import { BASIC_AMOUNTS } from '#shared/types/grade';
import { addFilters, filterText, matrixStep, short } from './svgFilters';

const ids = new Map<string, string>();
const usedKeys = new Set<string>();
let definitions: SVGSVGElement | null = null;
let lastNumber = 0;

/** A `filter` style that shows the grade's basic amounts; empty for no grade. */
export function gradeCssFilter(grade: BasicAmounts | null): string {
  if (!grade) return '';
  const key = BASIC_AMOUNTS.map((amount) => grade[amount]).join('|');
  let id = ids.get(key);
  if (!id) {
    id = `qz-grade-${++lastNumber}`;
    ids.set(key, id);
    definitions ??= addFilters();
    definitions.insertAdjacentHTML('beforeend', filterText(id, stepsOf(grade)));
  }
  usedKeys.add(key);
  return `url(#${id})`;
}

/** Lets go of the filters that nothing has asked for since the last sweep. */
export function sweepGradeFilters(): void {
  for (const [key, id] of ids) {
    if (usedKeys.has(key)) continue;
    document.getElementById(id)?.remove();
    ids.delete(key);
  }
  usedKeys.clear();
}

/** One step for each stage. The browser holds the result of each within 0 to 1, as the stages do. */
function stepsOf(grade: BasicAmounts): string {
  const { saturation, gain, offset, power } = gradeStages(grade);
  const [red, green, blue] = gain;
  const steps = [
    matrixStep([
      [red, 0, 0, 0, offset],
      [0, green, 0, 0, offset],
      [0, 0, blue, 0, offset],
    ]),
  ];
  if (saturation) steps.unshift(matrixStep(saturation.map((row) => [...row, 0, 0])));
  if (Math.abs(power - 1) > 1e-9) {
    const bend = `type="gamma" amplitude="1" exponent="${short(power)}" offset="0"`;
    steps.push(
      `<feComponentTransfer><feFuncR ${bend}/><feFuncG ${bend}/><feFuncB ${bend}/></feComponentTransfer>`,
    );
  }
  return steps.join('');
}
