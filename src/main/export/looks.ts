/*
 * Turns the grades and keys of planned layers into names of table files, giving equal looks the
 * same name, and hands the work to a thread in a single batch. The lists built here run parallel
 * to `layers`, with null where a layer has no grade or key, so position alone ties a result to its
 * layer. The names carry no folder; that travels separately in the work.
 */
import { needsGradeLut } from '#shared/grade/activeGrade';
import { gradeLutKey } from '#shared/grade/gradeLut';
import { keyLutKey } from '#shared/key/chromaKeyMath';
import { keyModeOf } from '#shared/key/keyAmounts';
import type { KeyTables, PlannedLayer, ReadyKey, ReadyLayer, ReadyLook } from '#shared/types/exportLayer';
import type { ColorGrade } from '#shared/types/grade';
import type { ChromaKey } from '#shared/types/key';
import type { GradeAnswer, GradeWish, GradeWork, KeyWish } from '../grade/gradeWorker';
import { runOnThread } from '../process/thread';

/** A layer's grade and key, with the graded backdrop of a moving title. */
export interface PreparedLook extends ReadyLook {
  readonly backdrop: string | null;
}

/**
 * Writes the tables of the layers' grades and keys to `folder`, in which FFmpeg has to work; layers that look the same
 * share them. Answers how each layer looks.
 */
export async function prepareLooks(
  layers: readonly PlannedLayer[],
  folder: string,
  signal: AbortSignal,
  missingLooks: GradeWork['missingLooks'] = 'fail',
): Promise<PreparedLook[]> {
  const wishes = gradeWishes(layers);
  const { wishes: keys, ready } = keyWishes(layers);
  // A grade that needs no table still counts as work when a backdrop has to be graded with it.
  const isWork = keys.length > 0 || wishes.some((wish) => wish?.table || wish?.backdrop);
  const work: GradeWork = { folder, wishes, keys, missingLooks };
  const backdrops: GradeAnswer = isWork
    ? await runOnThread('gradeWorker', work, { what: 'grading', signal })
    : [];
  return layers.map((layer, at) => {
    const wish = wishes[at];
    // Without an answer for this position, the title keeps its ungraded backdrop.
    return {
      grade: wish ? { amounts: wish.grade, table: wish.table } : null,
      key: ready[at] ?? null,
      backdrop: backdrops[at] ?? backdropOf(layer),
    };
  });
}

/** Whether making a layer's pictures takes longer than writing them. */
export function usesTables(layer: ReadyLayer): boolean {
  // A grade with amounts but a null table doesn't count.
  return layer.kind !== 'strip' && Boolean(layer.key || layer.grade?.table);
}

function backdropOf(layer: PlannedLayer): string | null {
  return layer.kind === 'movingTitle' ? layer.backdrop : null;
}

function gradeWishes(layers: readonly PlannedLayer[]): (GradeWish | null)[] {
  const names = new Map<string, string>();
  const tableOf = (grade: ColorGrade) => {
    if (!needsGradeLut(grade)) return null;
    const key = gradeLutKey(grade, 'ok');
    // The size is read before the entry is added: grades A, B, A give grade-1, grade-2, grade-1.
    // Setting a known key again leaves the size as it is.
    const table = names.get(key) ?? `grade-${names.size + 1}.cube`;
    names.set(key, table);
    return table;
  };
  return layers.map((layer) => {
    const grade = layer.kind === 'strip' ? null : layer.grade;
    return grade && { grade, backdrop: backdropOf(layer), table: tableOf(grade) };
  });
}

/** The different keys, and that of each layer. */
function keyWishes(layers: readonly PlannedLayer[]): { wishes: KeyWish[]; ready: (ReadyKey | null)[] } {
  const wishes = new Map<string, KeyWish>();
  const ready = layers.map((layer): ReadyKey | null => {
    const key = layer.kind === 'strip' ? null : layer.key;
    if (!key) return null;
    const name = keyLutKey(key);
    // Layers with the same name share one tables object, but each keeps its own key; the wish
    // holds the first layer's.
    const tables = wishes.get(name)?.tables ?? tablesFor(key, wishes.size + 1);
    if (!wishes.has(name)) wishes.set(name, { key, tables });
    return { key, tables };
  });
  return { wishes: [...wishes.values()], ready };
}

function tablesFor(key: ChromaKey, number: number): KeyTables {
  // Spill counts in chroma mode only. There, key 2 with spill 0.3 gets both files; with spill 0,
  // `color` is null.
  const hasSpill = keyModeOf(key) === 'chroma' && key.spill > 0;
  return {
    matte: `key-${number}-matte.cube`,
    color: hasSpill ? `key-${number}-colour.cube` : null,
  };
}
