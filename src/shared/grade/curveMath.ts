// Smooth curves through points. A curve whose points never fall never falls between them either.

import { clamp01 } from '../easing';
import type { CurvePoint, GradeCurves } from '../types/grade';
import { isNeutralCurve, isNeutralCurves } from './activeGrade';
import type { ColorChange } from './rgb';

export type Curve = (value: number) => number;

/** The piece between two points: a + bt + ct² + dt³, where t runs from 0 to 1. */
interface CurvePiece {
  readonly from: number;
  readonly to: number;
  readonly a: number;
  readonly b: number;
  readonly c: number;
  readonly d: number;
}

/** A monotone cubic spline through points that rise in x; level outside the ends. */
export function splineFunction(points: readonly CurvePoint[]): Curve {
  const first = points[0];
  const last = points.at(-1);
  if (!first || !last || points.length < 2) return clamp01;
  const pieces = piecesOf(points);
  return (value) => {
    if (value <= first.x) return clamp01(first.y);
    if (value >= last.x) return clamp01(last.y);
    for (const { from, to, a, b, c, d } of pieces) {
      if (value > to) continue;
      const t = (value - from) / (to - from);
      return clamp01(a + t * (b + t * (c + t * d)));
    }
    return clamp01(last.y);
  };
}

/** From 0 to 1, through the points of one channel. */
export function curveFunction(curve: readonly CurvePoint[]): Curve {
  return isNeutralCurve(curve) ? clamp01 : splineFunction(curve);
}

/** Each colour's own curve, then the one of all; null while all are straight. */
export function curvesFunction(curves: GradeCurves): ColorChange | null {
  if (isNeutralCurves(curves)) return null;
  const [master, red, green, blue] = [curves.master, curves.red, curves.green, curves.blue].map(
    curveFunction,
  ) as [Curve, Curve, Curve, Curve];
  return (color) => {
    color[0] = master(red(color[0]));
    color[1] = master(green(color[1]));
    color[2] = master(blue(color[2]));
  };
}

function piecesOf(points: readonly CurvePoint[]): CurvePiece[] {
  const steps = points.slice(1).map((end, at) => {
    const { x, y } = points[at] as CurvePoint;
    return { x, y, width: end.x - x, rise: end.y - y };
  });
  const slopes = slopesAt(steps.map(({ width, rise }) => rise / Math.max(1e-9, width)));
  return steps.map(({ x, y, width, rise }, at) => {
    const start = width * (slopes[at] as number);
    const end = width * (slopes[at + 1] as number);
    return {
      from: x,
      to: x + width,
      a: y,
      b: start,
      c: 3 * rise - 2 * start - end,
      d: start + end - 2 * rise,
    };
  });
}

/** The slope at every point, from those of the straight lines between them. */
function slopesAt(lines: readonly number[]): number[] {
  const slopes = [...lines, lines.at(-1) ?? 0].map((after, at) => {
    const before = lines[at - 1] ?? after;
    return before * after <= 0 ? 0 : (before + after) / 2;
  });
  // Steeper than three times the line, the curve would overshoot.
  for (const [at, line] of lines.entries()) {
    const steepness = Math.hypot(slopes[at] as number, slopes[at + 1] as number) / Math.abs(line);
    if (line !== 0 && steepness <= 3) continue;
    const share = line === 0 ? 0 : 3 / steepness;
    slopes[at] = (slopes[at] as number) * share;
    slopes[at + 1] = (slopes[at + 1] as number) * share;
  }
  return slopes;
}
