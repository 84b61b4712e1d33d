import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { CubeLut } from '#shared/grade/cubeLut';
import { bakeGradeLut, GRADE_LUT_SIZE, gradeHexFull } from '#shared/grade/gradeLut';
import type { KeyTables } from '#shared/types/exportLayer';
import type { ColorGrade, GradeLook } from '#shared/types/grade';
import type { ChromaKey } from '#shared/types/key';
import { withoutFullStop } from '#shared/words';
import { answerJob } from '../process/thread';
import { writeKeyTables } from './keyTables';
import { readCubeLut } from './lutFile';
import { tableText } from './tableText';

// A thread that gets the grades and keys of an export ready: the largest looks take seconds to read.

/** What is wanted of one layer's grade. */
export interface GradeWish {
  readonly grade: ColorGrade;
  /** The name of the grade's table; null when it needs none. */
  readonly table: string | null;
  /** A colour that is graded alike. */
  readonly backdrop: string | null;
}

export interface KeyWish {
  readonly key: ChromaKey;
  readonly tables: KeyTables;
}

/** The graded backdrop of each wish. */
export type GradeAnswer = readonly (string | null)[];

export interface GradeWork {
  readonly folder: string;
  readonly wishes: readonly (GradeWish | null)[];
  /** Whether the work fails for want of a look, or goes on without it. */
  readonly missingLooks: 'fail' | 'pass';
  readonly keys: readonly KeyWish[];
}

void answerJob<GradeWork, GradeAnswer, never>(prepare);

async function prepare(
  { folder, wishes, keys, missingLooks }: GradeWork,
  signal: AbortSignal,
): Promise<GradeAnswer> {
  const looks = await readLooks(wishes, missingLooks);
  const lookOf = ({ grade }: GradeWish) => looks.get(grade.look?.path ?? '') ?? null;
  const byTable = new Map(wishes.flatMap((wish) => (wish?.table ? [[wish.table, wish]] : [])));
  for (const [name, wish] of byTable) {
    signal.throwIfAborted();
    const text = tableText(bakeGradeLut(wish.grade, lookOf(wish)), GRADE_LUT_SIZE, 'Sorvane grade');
    await writeFile(join(folder, name), text).catch((error: Error) => {
      throw new Error(`Could not write the colour grade LUT: ${error.message}`);
    });
  }
  for (const { key, tables } of keys) await writeKeyTables(folder, key, tables);
  return wishes.map((wish) =>
    wish?.backdrop ? gradeHexFull(wish.grade, lookOf(wish), wish.backdrop) : null,
  );
}

/** By their paths; null for one that is missing where that may be. */
async function readLooks(
  wishes: GradeWork['wishes'],
  missingLooks: GradeWork['missingLooks'],
): Promise<Map<string, CubeLut | null>> {
  const looks = new Map<string, CubeLut | null>();
  for (const wish of wishes) {
    const look = wish?.grade.look;
    if (!look || looks.has(look.path)) continue;
    const reading = await readCubeLut(look.path);
    if (!reading.ok && missingLooks === 'fail') throw lookError(look, reading.why);
    looks.set(look.path, reading.ok ? reading.lut : null);
  }
  return looks;
}

function lookError({ path, name }: GradeLook, why: string): Error {
  return new Error(`The look LUT "${name || path}" could not be read: ${withoutFullStop(why)}.`);
}
