import { cleanAskKey } from '#shared/denoise/cleanKey';
import { fileNameOf } from '#shared/paths';
import type { CleanRequest } from '#shared/types/denoise';
import type { ExportPlan } from '#shared/types/exportPlan';
import type { RenderWish } from '../media/renderCache';
import type { CleanCopies } from './cleanCopies';

/** The copies that a plan's sounds need, by their ask keys: clips with one file and the same settings share one. */
function cleanNeeds({ sounds }: ExportPlan): Map<string, CleanRequest> {
  const needs = new Map<string, CleanRequest>();
  for (const { path, denoise } of sounds) {
    const askKey = cleanAskKey(path, denoise);
    if (askKey && denoise) needs.set(askKey, { path, denoise, removed: false });
  }
  return needs;
}

/** The same plan with these cleaned files in the place of their originals: they have the same time line. */
function withCleanAudio(plan: ExportPlan, copies: ReadonlyMap<string, string>): ExportPlan {
  if (copies.size === 0) return plan;
  const sounds = plan.sounds.map((sound) => {
    const copy = copies.get(cleanAskKey(sound.path, sound.denoise) ?? '');
    return copy === undefined ? sound : { ...sound, path: copy, denoise: null };
  });
  return { ...plan, sounds };
}

/** Has every copy made that a plan needs. Fails with a text for the user. */
export async function cleanPlan(
  plan: ExportPlan,
  cleaner: CleanCopies,
  wish: RenderWish = {},
): Promise<ExportPlan> {
  const copies = new Map<string, string>();
  const needs = cleanNeeds(plan);
  for (const [askKey, request] of needs) {
    const onProgress = (fraction: number) => wish.onProgress?.((copies.size + fraction) / needs.size);
    const result = await cleaner.prepare(request, { ...wish, onProgress });
    if (!result.ok) throw new Error(`Noise reduction on ${fileNameOf(request.path)}: ${result.why}`);
    copies.set(askKey, result.path);
  }
  if (needs.size > 0) wish.onProgress?.(1);
  return withCleanAudio(plan, copies);
}
