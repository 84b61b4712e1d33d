// A stored grade may be old, or written by hand: every reader fills it first.

import { clampAmount } from '../amounts';
import { isRecord } from '../checks';
import { clamp01 } from '../easing';
import {
  CAMERA_LOGS,
  type ColorGrade,
  CURVE_CHANNELS,
  type CurvePoint,
  GRADE_AMOUNTS,
  GRADE_LIMITS,
  type GradeCurves,
  type GradeWheel,
  type GradeWheels,
  MATCH_GAIN_RANGE,
  MATCH_LIFT_RANGE,
  MAX_CURVE_POINTS,
  MIN_CURVE_GAP,
  neutralCurve,
  neutralGrade,
  type ShotMatch,
  WHEEL_NAMES,
} from '../types/grade';

/** A point that stands right at the gap may lie a rounding error within it. */
const MIN_GAP = MIN_CURVE_GAP - 1e-9;

/**
 * The whole grade from any stored record, with which it shares nothing that an edit changes. Amounts are not moved
 * into their limits.
 */
export function fillGrade(stored: Partial<ColorGrade>): ColorGrade {
  // Missing keys stay neutral, but stored ones win even when malformed, so the steps below must
  // check them. The spread copies only references, which is why look, curves, wheels and match are
  // then replaced by new objects.
  const grade: ColorGrade = { ...neutralGrade(), ...stored };
  for (const amount of GRADE_AMOUNTS) {
    if (!Number.isFinite(grade[amount])) grade[amount] = 0;
  }
  // The camera's name later picks its profile from a table, so an unknown one must not get
  // through.
  if (!CAMERA_LOGS.includes(grade.camera)) grade.camera = 'none';
  grade.look = typeof grade.look?.path === 'string' ? { ...grade.look } : null;
  grade.curves = cleanCurves(stored.curves);
  grade.wheels = cleanWheels(stored.wheels);
  grade.match = cleanMatch(stored.match);
  return grade;
}

function cleanCurves(stored: unknown): GradeCurves {
  const curves = isRecord(stored) ? stored : {};
  return Object.fromEntries(
    CURVE_CHANNELS.map((channel) => [channel, cleanCurve(curves[channel])]),
  ) as GradeCurves;
}

export function cleanCurve(stored: unknown): CurvePoint[] {
  const points = (Array.isArray(stored) ? stored : [])
    .filter((point) => isRecord(point) && Number.isFinite(point.x) && Number.isFinite(point.y))
    .map(({ x, y }) => ({ x: clamp01(x), y: clamp01(y) }))
    .sort((a, b) => a.x - b.x);
  const [first, ...inner] = points;
  const last = inner.pop();
  // Fewer than two usable points make no curve, so the neutral one takes their place.
  if (!first || !last) return neutralCurve();

  const kept: CurvePoint[] = [];
  for (const point of inner) {
    // Measured from the last point kept, not the last one seen: with a gap of 0.05, points at
    // 0.10, 0.13 and 0.16 leave 0.10 and 0.16.
    const before = kept.at(-1)?.x ?? 0;
    if (point.x - before >= MIN_GAP && 1 - point.x >= MIN_GAP) kept.push(point);
  }
  // The outer points move to x 0 and 1 and keep their y. Of too many inner points, the rightmost
  // are dropped.
  return [{ x: 0, y: first.y }, ...kept.slice(0, MAX_CURVE_POINTS - 2), { x: 1, y: last.y }];
}

function cleanWheels(stored: unknown): GradeWheels {
  const wheels = isRecord(stored) ? stored : {};
  return Object.fromEntries(WHEEL_NAMES.map((name) => [name, cleanWheel(wheels[name])])) as GradeWheels;
}

export function cleanWheel(stored: unknown): GradeWheel {
  const wheel = isRecord(stored) ? stored : {};
  const x = finite(wheel.x, 0);
  const y = finite(wheel.y, 0);
  // Only a point outside the unit circle is pulled back to its edge, in the same direction: 3, 4
  // has length 5 and becomes 0.6, 0.8.
  const length = Math.max(1, Math.hypot(x, y));
  return {
    x: x / length,
    y: y / length,
    level: clampAmount(GRADE_LIMITS.liftLevel, Math.round(finite(wheel.level, 0))),
  };
}

export function cleanMatch(stored: unknown): ShotMatch | null {
  if (!isRecord(stored)) return null;
  const { gain, lift, from } = stored;
  // A wrong shape voids the whole match, while a single bad entry becomes neutral: 1 for a gain, 0
  // for a lift.
  if (!Array.isArray(gain) || gain.length !== 3 || !Array.isArray(lift) || lift.length !== 3) return null;
  return {
    gain: gain.map((value) => clampAmount(MATCH_GAIN_RANGE, finite(value, 1))) as ShotMatch['gain'],
    lift: lift.map((value) => clampAmount(MATCH_LIFT_RANGE, finite(value, 0))) as ShotMatch['lift'],
    from: typeof from === 'string' ? from : '',
  };
}

/**
 * Nothing is converted: a number stored as text gives the fallback, as do NaN and Infinity.
 */
function finite(value: unknown, fallback: number): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : fallback;
}
