import type { CubeLut } from '#shared/grade/cubeLut';
import { bakeGradeLut, GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import type { ColorGrade } from '#shared/types/grade';
import type { TableWish } from './messages';

/** Tables that were used last are kept: a ruler that is dragged back finds them ready. */
const KEEP = 12;

export type GradeTable = Float32Array;

/** Baked grades by name, the one used last at the end. */
export class GradeTables {
  readonly #tables = new Map<string, GradeTable>();
  readonly #looks = new Map<string, CubeLut>();
  readonly #onDropped: (table: GradeTable) => void;

  constructor(onDropped: (table: GradeTable) => void) {
    this.#onDropped = onDropped;
  }

  takeLook(path: string, lut: CubeLut | null): void {
    if (lut) this.#looks.set(path, lut);
    else this.#looks.delete(path);
  }

  /** Null when the grade has none, or its file could not be read. */
  lookOf({ look }: ColorGrade): CubeLut | null {
    return (look && this.#looks.get(look.path)) ?? null;
  }

  /** `inUse` tables may be needed for each refresh: fewer are never kept. */
  get({ key, grade, showsSkin }: TableWish, inUse: number): GradeTable {
    const table = this.#tables.get(key) ?? bakeGradeLut(grade, this.lookOf(grade), GRADE_LUT_SIZE, showsSkin);
    this.#tables.delete(key);
    this.#tables.set(key, table);
    for (const [oldest, dropped] of this.#tables) {
      if (this.#tables.size <= Math.max(KEEP, inUse)) break;
      this.#tables.delete(oldest);
      this.#onDropped(dropped);
    }
    return table;
  }
}
