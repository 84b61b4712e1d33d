import { gradeLutKey } from '#shared/grade/gradeLut';
import type { ColorGrade } from '#shared/types/grade';
import { lookState } from './lookLutCache';
import type { TableWish } from './worker/messages';

/** Names the table of a grade, or that of its skin view. */
export function gradeTable(grade: ColorGrade, showsSkin = false): TableWish {
  const key = gradeLutKey(grade, lookState(grade));
  return { key: showsSkin ? `skin ${key}` : key, grade, showsSkin };
}
