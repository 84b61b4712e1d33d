import type { ExportSettings } from '#shared/types/exportJob';
import type { SoundPlan } from '#shared/types/exportPlan';
import { buildLoudnessJob } from './commandBuilder';
import { loudnormApplyFilter, loudnormMeasureFilter, parseLoudnormReport } from './loudnorm';
import type { ExportPasses } from './passes';
import { soundMix } from './soundMix';

/** How much of the progress bar measuring the loudness takes. */
const LOUDNESS_SHARE = 0.15;

export interface MeasuredLoudness {
  /** The filter that moves the mix to the target; null leaves it as it is. */
  readonly loudnorm: string | null;
  /** How much of the progress bar measuring has taken. */
  readonly share: number;
}

/** Measures the mix when the export has a loudness target. */
export async function measureLoudness(
  passes: ExportPasses,
  plan: SoundPlan,
  { loudnessLufs }: ExportSettings,
): Promise<MeasuredLoudness> {
  if (typeof loudnessLufs !== 'number' || plan.sounds.length === 0) return { loudnorm: null, share: 0 };
  const job = buildLoudnessJob(loudnormMeasureFilter(loudnessLufs));
  const report = await passes
    .read([soundMix(passes, plan)], job, { phase: 'loudness', from: 0, to: LOUDNESS_SHARE })
    .catch((error: Error) => {
      throw new Error(`Measuring loudness: ${error.message}`);
    });
  const measure = parseLoudnormReport(report);
  return {
    loudnorm: measure && loudnormApplyFilter(loudnessLufs, measure, plan.durationSec),
    share: LOUDNESS_SHARE,
  };
}
