import { readdir } from 'node:fs/promises';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { buildFramesJob } from './commandBuilder';
import type { ExportPasses } from './passes';
import { numberedFiles } from './pictureInputs';
import { requireLength } from './requireWhole';
import { pictureSlices, settingsForSlice } from './slices';

const FRAME_PATTERN = 'frame_%06d.png';

/** Writes every picture of the edit as a PNG file of its own, numbered from 1. */
export async function writeFrames(
  passes: ExportPasses,
  plan: ExportPlan,
  settings: ExportSettings,
  folder: string,
): Promise<void> {
  for (const slice of pictureSlices(plan)) {
    const own = await settingsForSlice(settings, slice);
    const job = buildFramesJob(slice.plan, own, numberedFiles(folder, FRAME_PATTERN), slice.span.first + 1);
    const said = await passes.write(job, { phase: 'write', from: 0, to: 1, startSec: slice.startSec });
    const count = (await readdir(folder)).length - slice.span.first;
    requireLength(count / plan.fps, slice.plan.durationSec, said);
  }
}
