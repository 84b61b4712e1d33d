import type { PlannedLayer, ReadyLayer } from '#shared/types/exportLayer';
import type { ExportPlan, ReadyPlan } from '#shared/types/exportPlan';
import type { GradeWork } from '../grade/gradeWorker';
import { checkSources } from './checkSources';
import { type PreparedLook, prepareLooks } from './looks';
import { playAnimations } from './playAnimations';
import { prepareStills } from './prepareStills';

/**
 * Reads what a plan needs to know of its files, and fails on a file that can't be shown or heard. FFmpeg has to work in
 * `folder`, which gets the copies and tables that stand for some of them.
 */
export async function readyPlan(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
  missingLooks: GradeWork['missingLooks'] = 'fail',
): Promise<ReadyPlan> {
  const { film, sounds } = await checkSources(plan, folder, signal);
  const looks = await prepareLooks(plan.pictures, folder, signal, missingLooks);
  const animations = await playAnimations(plan.pictures, folder);
  const ready = (layer: PlannedLayer, at: number): ReadyLayer | [] => {
    const { backdrop, ...look } = looks[at] as PreparedLook;
    switch (layer.kind) {
      case 'strip':
        return layer.frames ? { ...layer, frames: layer.frames } : [];
      case 'movingTitle':
        return { ...layer, ...look, backdrop };
      case 'film': {
        const source = film(layer);
        return source ? { ...layer, ...look, ...source } : [];
      }
      case 'still': {
        const played = layer.ifMoving && animations.get(layer.path)?.(layer.ifMoving);
        if (played) return { ...layer, kind: 'animation', ...look, ...played };
        return { ...layer, ...look, isSolid: false };
      }
    }
  };
  return await prepareStills({ ...plan, pictures: plan.pictures.flatMap(ready), sounds }, folder, signal);
}
