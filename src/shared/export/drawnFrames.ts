import type { DrawnFramesJob } from '../types/exportJob';
import type { PlannedLayer } from '../types/exportLayer';
import type { ExportPlan } from '../types/exportPlan';

/** The name of a drawn clip's files, whose numbers FFmpeg puts in. */
export function drawnPattern(index: number): string {
  return `drawn${index}_%05d.png`;
}

/** Puts the frames that the window has drawn into the plan. A drawn clip without any is left out. */
export function withDrawnFrames(
  plan: ExportPlan,
  job: DrawnFramesJob | undefined,
  joinPath: (folder: string, name: string) => string,
): ExportPlan {
  const pictures = plan.pictures.flatMap((layer): PlannedLayer | [] => {
    if (layer.kind !== 'strip') return layer;
    const frames = job?.layers.find(({ clipId }) => clipId === layer.clipId)?.frames;
    if (!job || !frames || Math.min(frames.count, frames.w, frames.h) < 1) return [];
    return { ...layer, frames: { ...frames, pattern: joinPath(job.dir, frames.pattern) } };
  });
  return { ...plan, pictures };
}
