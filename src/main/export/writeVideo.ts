import { availableParallelism } from 'node:os';
import { Transform } from 'node:stream';
import { finished } from 'node:stream/promises';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { buildFfmpegJob, buildSliceJob } from './commandBuilder';
import type { MeasuredLoudness } from './loudness';
import type { ExportPasses, Source } from './passes';
import { type PictureSlice, sliceSec } from './pictureSlice';
import { layerWeight, pictureSlices, settingsForSlice } from './slices';
import { soundMix } from './soundMix';

/** Writes pictures and sound into one file. */
export async function writeVideo(
  passes: ExportPasses,
  plan: ReadyPlan,
  settings: ExportSettings,
  partPath: string,
  { loudnorm, share }: MeasuredLoudness,
): Promise<void> {
  const tell = (outSec: number) => passes.report(outSec, { phase: 'write', from: share, to: 1 });
  // It takes a while until the first frames are written.
  tell(0);
  const sources = [joinedSlices(passes, plan, settings, tell), soundMix(passes, plan)];
  await passes.readInto(partPath, sources, buildFfmpegJob(plan, loudnorm, partPath));
}

/** For all slices together that are made at once. */
const MAX_MB = 2300;
/** x264 holds this many frames before it writes the first one. */
const HELD_FRAMES = 60;

/** Finished slices wait in memory for those before them. */
const MAX_WAITING = 12;
const MAX_WAITING_BYTES = 2 ** 26;

/** The slices of the video, made side by side, one after another as a single stream. */
function joinedSlices(
  passes: ExportPasses,
  plan: ReadyPlan,
  settings: ExportSettings,
  tell: (outSec: number) => void,
): Source {
  return async (to, signal) => {
    const slices = pictureSlices(plan).map((slice, index) => ({
      ...slice,
      video: lessBytes(index === 0 ? 0 : SIGNATURE_BYTES),
      outSec: 0,
    }));
    const atOnce = Math.max(1, Math.floor(MAX_MB / Math.max(...slices.map(neededMb))));
    const threadsFor = (index: number) => {
      const beside = Math.min(atOnce, index < atOnce ? slices.length : slices.length - index);
      const slice = slices[index];
      const seconds = slice ? sliceSec(slice) : 0;
      return threadsOf(Math.max(1 / beside, seconds / plan.durationSec));
    };
    const toMake = slices.entries();
    const make = async () => {
      for (const [index, slice] of toMake) {
        const longAgo = slices[index - MAX_WAITING];
        if (longAgo) await finished(longAgo.video);
        const own = await settingsForSlice(settings, slice);
        const job = buildSliceJob(slice, own, threadsFor(index));
        const tellSlice = (outSec: number) => {
          slice.outSec = Math.min(outSec, sliceSec(slice));
          tell(slices.reduce((sum, one) => sum + one.outSec, 0));
        };
        await passes.make(job, slice.video, signal, tellSlice);
        tellSlice(sliceSec(slice));
      }
    };
    const handOver = async () => {
      for (const { video } of slices) {
        video.pipe(to, { end: false });
        await finished(video);
      }
    };
    await Promise.all([...Array.from({ length: atOnce }, make), handOver()]);
  };
}

/** A NUT stream begins with "nut/multimedia container" and a zero. What follows may be repeated on the way. */
const SIGNATURE_BYTES = 25;

/** Passes everything on but the first bytes. */
function lessBytes(count: number): Transform {
  let left = count;
  return new Transform({
    highWaterMark: MAX_WAITING_BYTES,
    transform(piece: Buffer, _, pass) {
      const rest = piece.subarray(left);
      left = Math.max(0, left - piece.length);
      pass(null, rest);
    },
  });
}

/** For a run that may have this share of the cores. It gets more: while it begins and ends it keeps few of them busy. */
function threadsOf(share: number): number {
  const cores = availableParallelism();
  return Math.ceil(Math.min(1.5, 2 * share) * cores);
}

/** An estimate that holds for a canvas of full HD. */
function neededMb({ pictures, first, end }: PictureSlice): number {
  return 170 + 7 * Math.min(HELD_FRAMES, end - first) + 25 * layerWeight(pictures);
}
