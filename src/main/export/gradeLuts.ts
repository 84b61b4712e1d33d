import { needsGradeLut } from '#shared/grade/activeGrade';
import { gradeLutKey } from '#shared/grade/gradeLut';
import { keyLutKey } from '#shared/key/chromaKeyMath';
import { keyModeOf } from '#shared/key/keyAmounts';
import type { ExportPlan, KeyTables } from '#shared/types/exportPlan';
import type { GradeAnswer, GradeWish, GradeWork, KeyWish } from '../grade/gradeWorker';
import { runOnThread } from '../process/thread';

/**
 * Writes the tables of the plan's grades and keys to `folder`, in which FFmpeg has to work; layers that look the same
 * share them. In the answered plan each layer knows its tables, and the backdrops of moving titles are graded.
 */
export async function prepareGradeLuts(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
  missingLooks: GradeWork['missingLooks'] = 'fail',
): Promise<ExportPlan> {
  const names = new Map<string, string>();
  const wishes = plan.pictures.map(({ grade, backdrop }): GradeWish | null => {
    if (!grade) return null;
    if (!needsGradeLut(grade)) return { grade, backdrop, table: null };
    const key = gradeLutKey(grade, 'ok');
    const table = names.get(key) ?? `grade-${names.size + 1}.cube`;
    names.set(key, table);
    return { grade, backdrop, table };
  });
  const { keys, keyTables } = keyWishes(plan);
  if (keys.length === 0 && !wishes.some((wish) => wish?.table || wish?.backdrop)) return plan;
  const work: GradeWork = { folder, wishes, keys, missingLooks };
  const backdrops: GradeAnswer = await runOnThread('gradeWorker', work, { what: 'grading', signal });
  const pictures = plan.pictures.map((layer, at) => ({
    ...layer,
    gradeTable: wishes[at]?.table ?? null,
    keyTables: keyTables[at] ?? null,
    backdrop: backdrops[at] ?? layer.backdrop,
  }));
  return { ...plan, pictures };
}

/** The keys that need tables, and the names of these for each layer. */
function keyWishes({ pictures }: ExportPlan): { keys: KeyWish[]; keyTables: (KeyTables | null)[] } {
  const keys = new Map<string, KeyWish>();
  const keyTables = pictures.map(({ key }) => {
    if (!key) return null;
    const name = keyLutKey(key);
    const known = keys.get(name);
    if (known) return known.tables;
    const number = keys.size + 1;
    const hasSpill = keyModeOf(key) === 'chroma' && key.spill > 0;
    const tables = {
      matte: `key-${number}-matte.cube`,
      color: hasSpill ? `key-${number}-colour.cube` : null,
    };
    keys.set(name, { key, tables });
    return tables;
  });
  return { keys: [...keys.values()], keyTables };
}
