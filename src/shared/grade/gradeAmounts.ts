// The amounts of a grade by the names of their rulers.

import { clampTo } from '../amounts';
import {
  type ColorGrade,
  GRADE_LIMITS,
  type GradeAmount,
  LOOK_INTENSITY_LIMIT,
  WHEEL_LEVELS,
  type WheelLevel,
} from '../types/grade';

export type GradeRuler = GradeAmount | WheelLevel;

/**
 * Only own keys count, so an inherited name such as "toString" isn't taken for a wheel level.
 */
function isWheelLevel(ruler: string): ruler is WheelLevel {
  return Object.hasOwn(WHEEL_LEVELS, ruler);
}

export function gradeAmountOf(grade: ColorGrade, ruler: GradeRuler): number {
  return isWheelLevel(ruler) ? grade.wheels[WHEEL_LEVELS[ruler]].level : grade[ruler];
}

/** A grade with that one value replaced. */
export function withGradeAmount(grade: ColorGrade, ruler: GradeRuler, value: number): ColorGrade {
  // The value is stored as given; limits apply only where `clampGradeAmount` is called.
  if (!isWheelLevel(ruler)) return { ...grade, [ruler]: value };
  const wheel = WHEEL_LEVELS[ruler];
  const { wheels } = grade;
  // Copies each layer down to the one wheel, so the grade passed in keeps its old level and the
  // other wheels are shared between both.
  return { ...grade, wheels: { ...wheels, [wheel]: { ...wheels[wheel], level: value } } };
}

export function clampGradeAmount(ruler: GradeRuler, value: number): number {
  return clampTo(GRADE_LIMITS[ruler], value);
}

export function clampLookIntensity(value: number): number {
  return clampTo(LOOK_INTENSITY_LIMIT, value);
}
