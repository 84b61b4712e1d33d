import { PassThrough } from 'node:stream';
import { finished } from 'node:stream/promises';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan } from '#shared/types/exportPlan';
import { buildFfmpegJob, buildPictureJob, buildWholeJob } from './commandBuilder';
import type { MeasuredLoudness } from './loudness';
import type { ExportPasses, Source } from './passes';
import { isLight, type PictureSlice, pictureSlices, settingsForSlice } from './slices';
import { soundMix } from './soundMix';

/** Writes pictures and sound into one file. */
export async function writeVideo(
  passes: ExportPasses,
  plan: ExportPlan,
  settings: ExportSettings,
  partPath: string,
  { loudnorm, share }: MeasuredLoudness,
): Promise<void> {
  const isOneRun = isLight(plan) && !settings.captionsList;
  const build = isOneRun ? buildWholeJob : buildFfmpegJob;
  const job = build(plan, settings, loudnorm, partPath);
  const sources = [...(isOneRun ? [] : [allPictures(passes, plan, settings)]), soundMix(passes, plan)];
  await passes.readInto(partPath, sources, job, { phase: 'write', from: share, to: 1 });
}

/** Some 40 pictures of full HD. */
const AHEAD_BYTES = 2 ** 27;

const MADE_AT_ONCE = 3;

/** One slice after another, as if they were one. The next ones are made meanwhile, as far as there is room. */
function allPictures(passes: ExportPasses, plan: ExportPlan, settings: ExportSettings): Source {
  return async (to, signal) => {
    const runs: Promise<void>[] = [];
    const make = async (slice: PictureSlice, before?: Promise<void>, free?: Promise<void>) => {
      await free;
      const own = await settingsForSlice(settings, slice);
      const pictures = new PassThrough({ highWaterMark: AHEAD_BYTES });
      const making = passes.make(buildPictureJob(slice.plan, own), pictures, signal);
      const handOver = async () => {
        await before;
        pictures.pipe(to, { end: false });
        await finished(pictures);
      };
      await Promise.all([making, handOver()]);
    };
    for (const slice of pictureSlices(plan)) runs.push(make(slice, runs.at(-1), runs.at(-MADE_AT_ONCE)));
    await Promise.all(runs);
  };
}
