// The parts of a grade that are more than one number.

import { cleanCurve, cleanMatch, cleanWheel } from '#shared/grade/cleanGrade';
import { clampGradeAmount } from '#shared/grade/gradeAmounts';
import type { CurveChannel, CurvePoint, ShotMatch, WheelName } from '#shared/types/grade';
import type { Project } from '#shared/types/project';
import { changeGrade } from './gradeOps';

/**
 * Replaces all points of one channel and keeps the other channels. Points that clean to what is
 * already there change nothing, as `changeGrade` compares the grades before it stores.
 */
export function setGradeCurve(
  project: Project,
  trackId: string,
  channel: CurveChannel,
  points: readonly CurvePoint[],
): boolean {
  return changeGrade(project, trackId, (grade) => ({
    ...grade,
    curves: { ...grade.curves, [channel]: cleanCurve(points) },
    enabled: true,
  }));
}

/** The wheel's level stays. */
export function setGradeWheelPush(
  project: Project,
  trackId: string,
  wheel: WheelName,
  x: number,
  y: number,
): boolean {
  return changeGrade(project, trackId, (grade) => ({
    ...grade,
    wheels: { ...grade.wheels, [wheel]: cleanWheel({ ...grade.wheels[wheel], x, y }) },
    enabled: true,
  }));
}

/**
 * Both values go into one `changeGrade` call, so the answer is true when either of them moved, and
 * each is first clamped to its own ruler.
 */
export function setGradeWhiteBalance(
  project: Project,
  trackId: string,
  temperature: number,
  tint: number,
): boolean {
  return changeGrade(project, trackId, (grade) => ({
    ...grade,
    temperature: clampGradeAmount('temperature', temperature),
    tint: clampGradeAmount('tint', tint),
    enabled: true,
  }));
}

/** Taking the match off leaves a grade that is switched off as it is. */
export function setGradeMatch(project: Project, trackId: string, match: ShotMatch | null): boolean {
  // With the grade off, null gives false || false, so it stays off; a match gives false || true
  // and switches it on. A plain `enabled: true` would turn a disabled grade on just by clearing
  // its match.
  return changeGrade(project, trackId, (grade) => ({
    ...grade,
    match: cleanMatch(match),
    enabled: grade.enabled || match !== null,
  }));
}
