// FFmpeg shows a still picture by reading its file again for every frame. With a large photo most of an export's
// time would go there, and with a damaged one it would try for ever.

import { dirname, join } from 'node:path';
import { fileNameOf } from '#shared/paths';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import { photoFilter } from '../colors/photoColors';
import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfmpegPath } from '../ffmpeg/programs';
import { runFfprobe } from '../ffmpeg/runFfprobe';
import { removeQuietly } from '../files/removal';
import { pictureStream } from '../media/streams';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { neededSize, shownWidth } from './neededSize';
import { isGif } from './pictureInputs';

/** Pictures with fewer pixels are read quickly enough. */
const MIN_PIXELS = 3_000_000;

const EXACT = 'flags=bicubic+accurate_rnd+full_chroma_int';

type Still = Pick<PictureLayer, 'path' | 'srcW' | 'srcH'>;

/** Others keep their colours in a way that FFmpeg converts roughly where it has to be quick. */
const RGB_FORMAT = /^(rgb|bgr|gbr|argb|abgr)/;
/** FFmpeg shows only pictures in files of these kinds for as long as it is told. */
const REPEATABLE = /^image2$|_pipe$/;
const TO_RGB = 'format=rgb24|rgba';

/**
 * Decodes every still picture once and fails on a damaged one. In the answered plan, copies in `folder` stand
 * for large ones that are never shown at their full size, and for photos.
 */
export async function prepareStills(
  plan: ExportPlan,
  folder: string,
  signal: AbortSignal,
): Promise<ExportPlan> {
  const largest = new Map<string, PictureLayer>();
  for (const layer of plan.pictures) {
    if (!layer.isImage || layer.frames) continue;
    const other = largest.get(layer.path);
    if (!other || shownWidth(layer, plan) > shownWidth(other, plan)) largest.set(layer.path, layer);
  }
  const copies = new Map<string, Still>();
  await Promise.all(
    [...largest.values()].map(async (layer, index) => {
      const colors = isGif(layer.path)
        ? null
        : await photoFilter(layer.path, join(folder, `still-${index}.cube`));
      const { format, streams = [] } = await runFfprobe(layer.path);
      const isRgb = RGB_FORMAT.test(pictureStream(streams)?.pix_fmt ?? '');
      const isExact = isRgb && !colors && REPEATABLE.test(format?.format_name ?? '');
      const wanted = betterCopy(layer, plan, join(folder, `still-${index}.pam`), isExact);
      const copy = await decodeOnce(layer.path, wanted, colors, signal);
      if (copy) copies.set(layer.path, copy);
    }),
  );
  return { ...plan, pictures: plan.pictures.map((layer) => ({ ...layer, ...copies.get(layer.path) })) };
}

/** Null when the picture itself serves as well. */
function betterCopy(layer: PictureLayer, plan: ExportPlan, path: string, isExact: boolean): Still | null {
  const { srcW, srcH } = layer;
  if (isGif(layer.path)) return null;
  if (srcW * srcH >= MIN_PIXELS && shownWidth(layer, plan) < srcW) {
    return { path, ...neededSize(layer, plan) };
  }
  return isExact ? null : { path, srcW, srcH };
}

/** Answers the copy, or null when none was written. */
async function decodeOnce(
  path: string,
  copy: Still | null,
  colors: string | null,
  signal: AbortSignal,
): Promise<Still | null> {
  let hasFrame = false;
  const onePixel = ['-frames:v', '1', '-vf', 'scale=1:1', '-f', 'rawvideo', 'pipe:1'];
  const toCopy = copy
    ? [
        ...['-frames:v', '1', '-vf', `scale=${copy.srcW}:${copy.srcH}:${EXACT},${colors ?? TO_RGB}`],
        ...['-update', '1', copy.path],
      ]
    : [];
  const args = ['-v', 'error', ...mediaInput(path), ...onePixel, ...toCopy];
  const { exitCode, errorText } = await runProgram(getFfmpegPath(), args, {
    urgency: 'soon',
    ...(copy && { folder: dirname(copy.path) }),
    signal,
    onOutput: () => {
      hasFrame = true;
    },
  });
  // A file may describe colours that can't be.
  if (!hasFrame && colors) return await decodeOnce(path, copy, null, signal);
  if (!hasFrame) throw new Error(`${fileNameOf(path)} is damaged: ${lastLine(errorText)}`);
  if (!copy || exitCode === 0) return copy;
  // The disk may be full: the picture itself serves as well.
  await removeQuietly(copy.path);
  return null;
}
