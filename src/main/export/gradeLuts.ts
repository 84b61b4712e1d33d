import { once } from 'node:events';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { needsGradeLut } from '#shared/grade/activeGrade';
import { gradeLutKey } from '#shared/grade/gradeLut';
import type { ExportPlan } from '#shared/types/exportPlan';
import { programFolder } from '../folders';
import type { GradeAnswer, GradeWish, GradeWork } from '../grade/gradeWorker';

const SCRIPT = join(programFolder, 'build/main/gradeWorker.js');

/**
 * Writes the tables of the plan's grades to `folder`, in which FFmpeg has to work; layers that look the same share one.
 * In the answered plan each layer knows its table, and the backdrops of moving titles are graded.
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
  if (!wishes.some((wish) => wish?.table || wish?.backdrop)) return plan;
  const backdrops = await prepareOffThread({ folder, wishes, missingLooks }, signal);
  const pictures = plan.pictures.map((layer, at) => ({
    ...layer,
    gradeTable: wishes[at]?.table ?? null,
    backdrop: backdrops[at] ?? layer.backdrop,
  }));
  return { ...plan, pictures };
}

async function prepareOffThread(work: GradeWork, signal: AbortSignal): Promise<readonly (string | null)[]> {
  const worker = new Worker(SCRIPT, { workerData: work });
  try {
    const [answer] = (await once(worker, 'message', { signal })) as [GradeAnswer];
    if ('error' in answer) throw new Error(answer.error);
    return answer.backdrops;
  } finally {
    void worker.terminate();
  }
}
