import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';
import type { CubeLut } from '#shared/grade/cubeLut';
import { bakeGradeLut, gradeHexFull } from '#shared/grade/gradeLut';
import type { ColorGrade, GradeLook } from '#shared/types/grade';
import { readCubeLut } from './lutFile';
import { tableText } from './tableText';

// A thread that gets the grades of an export ready: the largest looks take seconds to read.

/** For one layer. */
export interface GradeWish {
  readonly grade: ColorGrade;
  /** The name of the grade's table; null when it needs none. */
  readonly table: string | null;
  /** A colour that is graded alike. */
  readonly backdrop: string | null;
}

/** The graded backdrop of each wish, or what went wrong. */
export type GradeAnswer = { readonly backdrops: readonly (string | null)[] } | { readonly error: string };

interface Work {
  readonly folder: string;
  readonly wishes: readonly (GradeWish | null)[];
}

prepare(workerData as Work).then(
  (backdrops) => answer({ backdrops }),
  (error: Error) => answer({ error: error.message }),
);

function answer(message: GradeAnswer): void {
  parentPort?.postMessage(message);
}

async function prepare({ folder, wishes }: Work): Promise<(string | null)[]> {
  const looks = new Map<string, CubeLut>();
  for (const wish of wishes) {
    const look = wish?.grade.look;
    if (look && !looks.has(look.path)) looks.set(look.path, await readLook(look));
  }
  const written = new Set<string>();
  const backdrops: (string | null)[] = [];
  for (const wish of wishes) {
    const look = looks.get(wish?.grade.look?.path ?? '') ?? null;
    if (wish?.table && !written.has(wish.table)) {
      written.add(wish.table);
      const text = tableText(bakeGradeLut(wish.grade, look));
      await writeFile(join(folder, wish.table), text).catch((error: Error) => {
        throw new Error(`Could not write the colour grade LUT: ${error.message}`);
      });
    }
    backdrops.push(wish?.backdrop ? gradeHexFull(wish.grade, look, wish.backdrop) : null);
  }
  return backdrops;
}

async function readLook({ path, name }: GradeLook): Promise<CubeLut> {
  const reading = await readCubeLut(path);
  if (reading.ok) return reading.lut;
  // Some of the reasons end in a full stop.
  throw new Error(`The look LUT "${name || path}" could not be read: ${reading.why.replace(/\.$/, '')}.`);
}
