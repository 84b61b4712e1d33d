import {
  BASIC_AMOUNTS,
  type ColorGrade,
  type CurvePoint,
  GRADE_AMOUNTS,
  type GradeCurves,
  type GradeWheels,
  type ShotMatch,
} from '../types/grade';
import { fillGrade } from './cleanGrade';

const TINY = 1e-6;
const TINY_AMOUNT = 1e-9;

const BASIC: ReadonlySet<string> = new Set(BASIC_AMOUNTS);

/** The grade that a track shows, filled: null while there is none, it is off, or it changes nothing. */
export function activeGrade(stored: ColorGrade | null | undefined): ColorGrade | null {
  if (!stored?.enabled) return null;
  const grade = fillGrade(stored);
  return isNeutralGrade(grade) ? null : grade;
}

/** Whether a filled grade leaves every picture as shot, on or off. */
export function isNeutralGrade(grade: ColorGrade): boolean {
  return !needsGradeLut(grade) && BASIC_AMOUNTS.every((amount) => Math.abs(grade[amount]) < TINY_AMOUNT);
}

/** Whether a filled grade does more than the basic amounts: then it is shown by way of a table. */
export function needsGradeLut(grade: ColorGrade): boolean {
  return (
    grade.camera !== 'none' ||
    grade.look !== null ||
    !isNeutralCurves(grade.curves) ||
    !isNeutralWheels(grade.wheels) ||
    !isNeutralMatch(grade.match) ||
    GRADE_AMOUNTS.some((amount) => !BASIC.has(amount) && Math.abs(grade[amount]) >= TINY_AMOUNT)
  );
}

/** A camera's curve is made for the colours that are stored in a film, whatever the film says of them. */
export function takesStoredColors(grade: ColorGrade | null): boolean {
  return grade !== null && grade.camera !== 'none';
}

export function isNeutralCurves(curves: GradeCurves): boolean {
  return Object.values(curves).every(isNeutralCurve);
}

/** Straight, however many points it has. */
export function isNeutralCurve(curve: readonly CurvePoint[]): boolean {
  return curve.every(({ x, y }) => isNothing(x - y));
}

export function isNeutralWheels(wheels: GradeWheels): boolean {
  return Object.values(wheels).every(({ x, y, level }) => [x, y, level].every(isNothing));
}

export function isNeutralMatch(match: ShotMatch | null): boolean {
  return !match || (match.gain.every((gain) => isNothing(gain - 1)) && match.lift.every(isNothing));
}

function isNothing(value: number): boolean {
  return Math.abs(value) < TINY;
}
