// Draws the frames of an export on a thread of its own.

import { serve } from '#desktop/page/threads/serve';
import { ClipIndex } from '#shared/project/clipIndex';
import type { StripBox } from '#shared/types/exportLayer';
import { createEmptyProject, type Project } from '#shared/types/project';
import { drawFrame, type FramePlan, planFrames } from './clipFrames';

let index = new ClipIndex(createEmptyProject('', 'portrait_1080p'));
let image: ImageBitmap | null = null;

const jobs = {
  takeProject(project: Project): void {
    index = new ClipIndex(project);
  },
  /** The picture file of a moving still, for the frames that are asked for next. */
  takeImage(next: ImageBitmap): void {
    image?.close();
    image = next;
  },
  plan: (clipId: string): FramePlan => planFrames(index, clipId),
  draw: (clipId: string, frame: number, box: StripBox): Promise<Blob> =>
    drawFrame(index, clipId, frame, box, image),
};
export type DrawerJobs = typeof jobs;

serve(jobs);
