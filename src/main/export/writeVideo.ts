import { join } from 'node:path';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { buildAudioOnlyJob, buildFfmpegJob, buildPictureJob } from './commandBuilder';
import type { MeasuredLoudness } from './loudness';
import type { ExportPasses, Source, Take } from './passes';
import { type PictureSlice, pictureSlices, settingsForSlice } from './slices';
import { soundMix } from './soundMix';

/** Where the sound ends on the progress bar, 0 to 1 of what is left of it. */
const SOUND_END = 0.04;

/** Writes pictures and sound into one file. */
export async function writeVideo(
  passes: ExportPasses,
  plan: ExportPlan,
  settings: ExportSettings,
  partPath: string,
  { loudnorm, share }: MeasuredLoudness,
): Promise<void> {
  const stretch = (from: number, to: number) =>
    ({ phase: 'write', from: share + (1 - share) * from, to: share + (1 - share) * to }) as const;
  const sound = join(passes.folder, 'sound.m4a');
  const soundJob = buildAudioOnlyJob(plan, sound, loudnorm);
  await passes.readInto(sound, soundMix(passes, plan), soundJob, stretch(0, SOUND_END));
  const job = buildFfmpegJob(plan, settings, sound, partPath);
  await passes.readInto(partPath, allPictures(passes, plan, settings), job, stretch(SOUND_END, 1));
}

/** One slice after another, as if they were one. The next one gets ready meanwhile. */
function allPictures(passes: ExportPasses, plan: ExportPlan, settings: ExportSettings): Source {
  return async (take, signal) => {
    const runs: Promise<void>[] = [];
    const make = async (slice: PictureSlice, before?: Promise<void>, beforeThat?: Promise<void>) => {
      await beforeThat;
      const own = await settingsForSlice(settings, slice);
      const takeInTurn: Take = async (piece) => {
        await before;
        await take(piece);
      };
      await passes.make(buildPictureJob(slice.plan, own), takeInTurn, signal);
    };
    for (const slice of pictureSlices(plan)) runs.push(make(slice, runs.at(-1), runs.at(-2)));
    await Promise.all(runs);
  };
}
