import { readdir } from 'node:fs/promises';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { buildFramesJob } from './commandBuilder';
import type { ExportPasses } from './passes';
import { numberedFiles } from './pictureInputs';
import { sliceSec } from './pictureSlice';
import { requireLength } from './requireWhole';
import { pictureSlices, settingsForSlice } from './slices';

const FRAME_PATTERN = 'frame_%06d.png';

/** Writes every picture of the edit as a PNG file of its own, numbered from 1. */
export async function writeFrames(
  passes: ExportPasses,
  plan: ReadyPlan,
  settings: ExportSettings,
  folder: string,
): Promise<void> {
  for (const slice of pictureSlices(plan)) {
    const own = await settingsForSlice(settings, slice);
    const job = buildFramesJob(slice, own, numberedFiles(folder, FRAME_PATTERN));
    const said = await passes.write(job, { phase: 'write', from: 0, to: 1, startSec: slice.startSec });
    const count = (await readdir(folder)).length - slice.first;
    requireLength(count / plan.fps, sliceSec(slice), said);
  }
}
