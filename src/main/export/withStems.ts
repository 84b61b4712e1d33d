import type { ExportPlan } from '#shared/types/exportPlan';
import { HIGH_CUT_OFF, LOW_CUT_OFF } from '#shared/types/project';
import type { SoundItem } from '#shared/types/soundItem';

/** Puts stems in place of their tracks' sounds, whose volumes, cuts and fades they have in them. */
export function withStems(plan: ExportPlan, stems: ReadonlyMap<string, string>): ExportPlan {
  if (stems.size === 0) return plan;
  const { durationSec } = plan;
  const sounds = [...stems].map(
    ([trackId, path]): SoundItem => ({
      clipId: `stem:${trackId}`,
      trackId,
      path,
      startSec: 0,
      durSec: durationSec,
      sourceInSec: 0,
      sourceDurSec: durationSec,
      speed: 1,
      leadSec: 0,
      volume: 1,
      fades: [],
      lowCutHz: LOW_CUT_OFF,
      highCutHz: HIGH_CUT_OFF,
    }),
  );
  return { ...plan, sounds: [...plan.sounds.filter(({ trackId }) => !stems.has(trackId)), ...sounds] };
}
