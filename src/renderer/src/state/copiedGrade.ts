import { fillGrade } from '#shared/grade/cleanGrade';
import type { ColorGrade } from '#shared/types/grade';

export interface CopiedGrade {
  /** Null for a track that showed as shot. */
  readonly grade: ColorGrade | null;
  /** The name of its track. */
  readonly from: string;
}

/** The window's one copied grade, which outlasts the project that it is from. */
let copied: CopiedGrade | null = null;

export function copyGrade(grade: ColorGrade | null | undefined, fromTrackName: string): void {
  copied = { grade: grade ? fillGrade(grade) : null, from: fromTrackName };
}

export function copiedGrade(): CopiedGrade | null {
  return copied;
}
