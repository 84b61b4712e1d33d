import type { CubeLut } from '#shared/grade/cubeLut';
import { bakeGradeLut, GRADE_LUT_SIZE } from '#shared/grade/gradeLut';
import type { ColorGrade } from '#shared/types/grade';
import type { TableWish } from './messages';
import { RecentTables, type Table } from './recentTables';

const KEEP = 12;

/** Baked grades, and the looks that are mixed into them. */
export class GradeTables {
  readonly #tables: RecentTables;
  readonly #looks = new Map<string, CubeLut>();

  constructor(onDropped: (table: Table) => void) {
    this.#tables = new RecentTables(KEEP, onDropped);
  }

  takeLook(path: string, lut: CubeLut | null): void {
    if (lut) this.#looks.set(path, lut);
    else this.#looks.delete(path);
  }

  /** Null when the grade has none, or its file could not be read. */
  lookOf({ look }: ColorGrade): CubeLut | null {
    return (look && this.#looks.get(look.path)) ?? null;
  }

  get({ key, grade, showsSkin }: TableWish, inUse: number): Table {
    return this.#tables.get(key, inUse, () =>
      bakeGradeLut(grade, this.lookOf(grade), GRADE_LUT_SIZE, showsSkin),
    );
  }
}
