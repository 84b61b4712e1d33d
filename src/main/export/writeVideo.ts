import { mkdtemp, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { removeFolder } from '../files/removal';
import { noteUnfinished } from '../files/unfinished';
import { buildAudioOnlyJob, buildFfmpegJob, buildPictureJob, joinArgs } from './commandBuilder';
import { num } from './ffmpegFormat';
import type { MeasuredLoudness } from './loudness';
import type { ExportPasses } from './passes';
import { requireWhole } from './requireWhole';
import { pictureSlices, settingsForSlice } from './slices';

/** Ends of the progress bar's stretches when the picture is written in slices, 0 to 1 of what is left. */
const SOUND_END = 0.04;
const PICTURE_END = 0.98;

/** Writes pictures and sound into one file. */
export async function writeVideo(
  passes: ExportPasses,
  plan: ExportPlan,
  settings: ExportSettings,
  partPath: string,
  { loudnorm, share }: MeasuredLoudness,
): Promise<void> {
  const slices = pictureSlices(plan);
  const stretch = (from: number, to: number) =>
    ({ phase: 'write', from: share + (1 - share) * from, to: share + (1 - share) * to }) as const;
  if (slices.length === 1) {
    const job = buildFfmpegJob(plan, settings, partPath, loudnorm);
    return await passes.write(partPath, plan.durationSec, job, stretch(0, 1));
  }

  const folder = await mkdtemp(`${partPath}-`);
  await using _note = await noteUnfinished(folder);
  try {
    const sound = join(folder, 'sound.m4a');
    const soundJob = buildAudioOnlyJob(plan, sound, loudnorm);
    await passes.write(sound, plan.durationSec, soundJob, stretch(0, SOUND_END));
    const list = ['ffconcat version 1.0'];
    for (const [index, slice] of slices.entries()) {
      const name = `${index}.mp4`;
      const own = await settingsForSlice(settings, slice);
      const path = join(folder, name);
      const { durationSec } = slice.plan;
      await passes.write(path, durationSec, buildPictureJob(slice.plan, own, path), {
        ...stretch(SOUND_END, PICTURE_END),
        startSec: slice.startSec,
      });
      list.push(`file '${name}'`, `duration ${num(durationSec)}`);
    }
    const listPath = join(folder, 'pictures.ffconcat');
    await writeFile(listPath, list.join('\n'));
    const said = await passes.runArgs(joinArgs(listPath, sound, partPath), stretch(PICTURE_END, 1));
    await requireWhole(partPath, plan.durationSec, said);
  } finally {
    await removeFolder(folder);
  }
}
