import { type ColorGrade, GRADE_AMOUNTS } from '#shared/types/grade';
import { fillGrade } from './cleanGrade';

const TINY = 1e-6;

/** The grade that a track shows, filled: null while there is none, it is off, or it changes nothing. */
export function activeGrade(stored: ColorGrade | null | undefined): ColorGrade | null {
  if (!stored?.enabled) return null;
  const grade = fillGrade(stored);
  return isNeutralGrade(grade) ? null : grade;
}

/** Whether a filled grade leaves every picture as shot, on or off. */
export function isNeutralGrade({ camera, look, curves, wheels, match, ...grade }: ColorGrade): boolean {
  return (
    camera === 'none' &&
    !look &&
    Object.values(curves).every((curve) => curve.every(({ x, y }) => Math.abs(x - y) < TINY)) &&
    Object.values(wheels).every(({ x, y, level }) => [x, y, level].every(isNothing)) &&
    (!match || (match.gain.every((gain) => isNothing(gain - 1)) && match.lift.every(isNothing))) &&
    GRADE_AMOUNTS.every((amount) => Math.abs(grade[amount]) < 1e-9)
  );
}

function isNothing(value: number): boolean {
  return Math.abs(value) < TINY;
}
