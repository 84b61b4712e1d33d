/*
 * Splits the edit into slices, has each rendered to PNG files in one shared folder, and then
 * judges the outcome by what lies there. Each slice gets its own captions list and job, while
 * progress and complaints from them all flow into one report and one closing length check.
 */
import { readdir } from 'node:fs/promises';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { writeCaptionsList } from './captionsList';
import { buildFramesJob } from './commandBuilder';
import type { ExportPasses } from './passes';
import { numberedFiles } from './pictureInputs';
import { requireLength } from './requireWhole';
import { makeSideBySide } from './sideBySide';
import { pictureSlices } from './slices';

const FRAME_PATTERN = 'frame_%06d.png';

/** Writes every picture of the edit as a PNG file of its own, numbered from 1. */
export async function writeFrames(
  passes: ExportPasses,
  plan: ReadyPlan,
  settings: ExportSettings,
  folder: string,
): Promise<void> {
  const tell = (outSec: number) => passes.report(outSec, { phase: 'write', from: 0, to: 1 });
  const complaints: string[] = [];
  // Whatever lets the ground show through goes through slow filters.
  const slices = pictureSlices(plan, () => true);
  await makeSideBySide(slices, passes.signal, tell, async (slice, { threads, signal, tell }) => {
    const captionsList = await writeCaptionsList(settings.burnedCaptions, slice, passes.folder);
    const job = buildFramesJob(slice, captionsList, numberedFiles(folder, FRAME_PATTERN), threads);
    complaints.push(await passes.write(job, signal, tell));
  });
  // Every entry of the folder counts as a frame, so it must hold nothing else: 250 files at 25
  // frames a second pass as 10 seconds.
  const count = (await readdir(folder)).length;
  requireLength(count / plan.fps, plan.durationSec, complaints.join(''));
}
