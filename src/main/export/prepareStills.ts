// FFmpeg shows a still picture by reading its file again for every frame. With a large photo most of an export's
// time would go there, and with a damaged one it would try for ever.

import { join } from 'node:path';
import { placeSource } from '#shared/compose/placeSource';
import { fileNameOf } from '#shared/paths';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfmpegPath } from '../ffmpeg/programs';
import { removeQuietly } from '../files/removal';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { isAnimated } from './animatedLayer';
import { even } from './ffmpegFormat';
import { isGif } from './pictureInputs';

/** Pictures with fewer pixels are read quickly enough. */
const MIN_PIXELS = 3_000_000;
/** Pictures that events move look sharper when they have pixels to spare. */
const ANIMATED_SCALE = 2;

const EXACT = 'flags=bicubic+accurate_rnd+full_chroma_int';

type Still = Pick<PictureLayer, 'path' | 'srcW' | 'srcH'>;

/** Others keep their colours in a way that FFmpeg converts roughly where it has to be quick. */
const RGB_PICTURES = /\.(png|bmp)$/i;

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
      const wanted = betterCopy(layer, plan, join(folder, `still-${index}.pam`));
      const copy = await decodeOnce(layer.path, wanted, signal);
      if (copy) copies.set(layer.path, copy);
    }),
  );
  return { ...plan, pictures: plan.pictures.map((layer) => ({ ...layer, ...copies.get(layer.path) })) };
}

/** Null when the picture itself serves as well. */
function betterCopy(layer: PictureLayer, plan: ExportPlan, path: string): Still | null {
  const { srcW, srcH } = layer;
  const scale = shownWidth(layer, plan) / srcW;
  if (isGif(layer.path)) return null;
  if (scale < 1 && srcW * srcH >= MIN_PIXELS) {
    return { path, srcW: even(srcW * scale), srcH: even(srcH * scale) };
  }
  return RGB_PICTURES.test(layer.path) ? null : { path, srcW, srcH };
}

/** As wide as the canvas needs the whole picture at most. */
function shownWidth(layer: PictureLayer, { width, height }: ExportPlan): number {
  const { srcW, srcH, transform, events, motion } = layer;
  if (motion) return motion.w;
  const scale = Math.max(transform.scale, ...events.map((event) => event.scale ?? 0));
  const placed = placeSource(srcW, srcH, width, height, { ...transform, scale });
  return placed.width * (isAnimated(layer) ? ANIMATED_SCALE : 1);
}

/** Answers the copy, or null when none was written. */
async function decodeOnce(path: string, copy: Still | null, signal: AbortSignal): Promise<Still | null> {
  let hasFrame = false;
  const onePixel = ['-frames:v', '1', '-vf', 'scale=1:1', '-f', 'rawvideo', 'pipe:1'];
  const toCopy = copy
    ? ['-frames:v', '1', '-vf', `scale=${copy.srcW}:${copy.srcH}:${EXACT}`, '-update', '1', copy.path]
    : [];
  const args = ['-v', 'error', ...mediaInput(path), ...onePixel, ...toCopy];
  const { exitCode, errorText } = await runProgram(getFfmpegPath(), args, {
    urgency: 'soon',
    signal,
    onOutput: () => {
      hasFrame = true;
    },
  });
  if (!hasFrame) throw new Error(`${fileNameOf(path)} is damaged: ${lastLine(errorText)}`);
  if (!copy || exitCode === 0) return copy;
  // The disk may be full: the picture itself serves as well.
  await removeQuietly(copy.path);
  return null;
}
