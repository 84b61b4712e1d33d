import { Transform } from 'node:stream';
import { finished } from 'node:stream/promises';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { writeCaptionsList } from './captionsList';
import { buildFfmpegJob, buildSliceJob } from './commandBuilder';
import type { MeasuredLoudness } from './loudness';
import type { ExportPasses, Source } from './passes';
import { makeSideBySide } from './sideBySide';
import { pictureSlices } from './slices';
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
    }));
    const making = makeSideBySide(slices, signal, tell, async (slice, { index, threads, signal, tell }) => {
      const longAgo = slices[index - MAX_WAITING];
      if (longAgo) await finished(longAgo.video);
      const captionsList = await writeCaptionsList(settings.burnedCaptions, slice, passes.folder);
      const job = buildSliceJob(slice, captionsList, settings.crf, threads);
      await passes.make(job, slice.video, signal, tell);
    });
    const handOver = async () => {
      for (const { video } of slices) {
        video.pipe(to, { end: false });
        await finished(video);
      }
    };
    await Promise.all([making, handOver()]);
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
