import { exportKind } from '#shared/export/exportKinds';
import type { ExportSettings, PassProgress } from '#shared/types/exportJob';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { answerJob } from '../process/thread';
import { buildAudioOnlyJob } from './commandBuilder';
import { measureLoudness } from './loudness';
import { ExportPasses } from './passes';
import { soundMix } from './soundMix';
import { writeFrames } from './writeFrames';
import { writeVideo } from './writeVideo';

// A thread that writes one export.

export interface WritingJob {
  /** Its files have been checked, and the copies and tables that stand for some of them lie in `folder`. */
  readonly plan: ReadyPlan;
  readonly settings: ExportSettings;
  /** The folder in which FFmpeg works. */
  readonly folder: string;
  /** The file or folder to fill. */
  readonly path: string;
}

void answerJob<WritingJob, void, PassProgress>(async ({ plan, settings, folder, path }, signal, tell) => {
  await using passes = new ExportPasses(folder, plan.durationSec, signal, tell);
  const { hasPicture, hasSound } = exportKind(settings);
  if (!hasSound) return await writeFrames(passes, plan, settings, path);
  const loudness = await measureLoudness(passes, plan, settings);
  if (hasPicture) return await writeVideo(passes, plan, settings, path, loudness);
  const job = buildAudioOnlyJob(plan, path, loudness.loudnorm);
  const share = { phase: 'write', from: loudness.share, to: 1 } as const;
  await passes.readInto(path, [soundMix(passes, plan)], job, share);
});
