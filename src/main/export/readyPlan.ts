import type { ExportPlan } from '#shared/types/exportPlan';
import type { GradeWork } from '../grade/gradeWorker';
import { checkSources } from './checkSources';
import { prepareGradeLuts } from './gradeLuts';
import { playAnimations } from './playAnimations';
import { prepareStills } from './prepareStills';

/**
 * Reads what a plan needs to know of its files, and fails on one that can't be shown or heard. FFmpeg has to work in
 * `folder`, which gets what stands for them.
 */
export async function readyPlan(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
  missingLooks: GradeWork['missingLooks'] = 'fail',
): Promise<ExportPlan> {
  const checked = await checkSources(plan, folder, signal);
  const graded = await prepareGradeLuts(checked, folder, signal, missingLooks);
  return await prepareStills(await playAnimations(graded, folder), folder, signal);
}
