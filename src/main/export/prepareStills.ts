// FFmpeg shows a still picture by reading its file again for every frame. With a large photo most of an export's
// time would go there, and with a damaged one it would try for ever.

import { join } from 'node:path';
import { removeQuietly } from '#desktop/host/heldFiles';
import { hasAlpha } from '#shared/media/playability';
import { fileNameOf } from '#shared/paths';
import type { MovingTitle, ReadyLayer, Still } from '#shared/types/exportLayer';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { photoFilter } from '../colors/photoColors';
import { hasWritten } from '../ffmpeg/hasWritten';
import { mediaInput } from '../ffmpeg/mediaInput';
import { getFfmpegPath } from '../ffmpeg/programs';
import { pictureStream } from '../ffmpeg/streams';
import { readTurn } from '../media/photoTurn';
import { lastLine } from '../process/lastLines';
import { runProgram } from '../process/runProgram';
import { findReadable } from '../standIns/readable';
import { keySteps } from './keyFilters';
import { neededSize, shownWidth } from './neededSize';
import { withoutSeeThrough } from './seeThrough';

/** Pictures with fewer pixels are read quickly enough. */
const MIN_PIXELS = 3_000_000;

const EXACT = 'flags=bicubic+accurate_rnd+full_chroma_int';

/** A layer whose file is a single picture. */
type StillLayer = Still | MovingTitle;
type Copy = Pick<StillLayer, 'path' | 'srcW' | 'srcH' | 'key'>;

/** What makes the copy of a picture look like the picture in the window. */
interface CopySteps {
  /** Filters that unpack and turn the picture. */
  readonly first: readonly string[];
  /** Null when it has the colours of an ordinary screen. */
  readonly colors: string | null;
  readonly isSolid: boolean;
}

/** FFmpeg converts the colours of other formats roughly where it has to be quick. */
const RGB_FORMAT = /^(rgb|bgr|gbr|argb|abgr)/;
/** Only pictures in files of these kinds are repeated by FFmpeg for as long as it is told. */
const REPEATABLE = /^image2$|_pipe$/;
const TO_RGB = 'format=rgb24|rgba';
/** FFmpeg would lose what colours of a palette let through, as those of many logos do. */
const UNPACK = 'format=rgba';

/**
 * Decodes every still picture once and fails on a damaged one. In the answered plan, copies in `folder` stand
 * for large ones that are never shown at their full size, for photos, and for those that are keyed.
 */
export async function prepareStills(
  plan: ReadyPlan,
  folder: string,
  signal: AbortSignal,
): Promise<ReadyPlan> {
  const largest = new Map<string, StillLayer>();
  for (const layer of plan.pictures) {
    if (!isStill(layer)) continue;
    const other = largest.get(stillOf(layer));
    if (!other || shownWidth(layer, plan) > shownWidth(other, plan)) largest.set(stillOf(layer), layer);
  }
  const found = new Map<string, Partial<Copy> & Pick<Still, 'isSolid'>>();
  await Promise.all(
    [...largest.values()].map(async (layer, index) => {
      const { readPath: path, format, streams = [] } = await findReadable(layer.path);
      const colors = await photoFilter(path, join(folder, `still-${index}.cube`));
      const pixFmt = pictureStream(streams)?.pix_fmt ?? '';
      const isRgb = RGB_FORMAT.test(pixFmt);
      const turn = await readTurn(path);
      const isExact = isRgb && !colors && turn.length === 0 && REPEATABLE.test(format?.format_name ?? '');
      const wanted = betterCopy(layer, plan, `still-${index}.pam`, isExact);
      const isSolid = !layer.key && !hasAlpha(pixFmt);
      const first = [...(pixFmt === 'pal8' ? [UNPACK] : []), ...turn];
      const steps = { first, colors, isSolid };
      const copy = await decodeOnce({ ...layer, path }, wanted, steps, folder, signal);
      found.set(stillOf(layer), { path, ...copy, isSolid });
    }),
  );
  const pictures = plan.pictures.map((layer) =>
    isStill(layer) ? { ...layer, ...found.get(stillOf(layer)) } : layer,
  );
  return { ...plan, pictures };
}

function isStill(layer: ReadyLayer): layer is StillLayer {
  return layer.kind === 'still' || layer.kind === 'movingTitle';
}

/** Tells pictures apart: the same file may be keyed in one place and not in another. */
function stillOf({ path, key }: StillLayer): string {
  return key ? `${JSON.stringify(key.key)} ${path}` : path;
}

/** Null when the picture itself serves as well. */
function betterCopy(layer: StillLayer, plan: ReadyPlan, path: string, isExact: boolean): Copy | null {
  const { srcW, srcH } = layer;
  if (srcW * srcH >= MIN_PIXELS && shownWidth(layer, plan) < srcW) {
    return { path, ...neededSize(layer, plan), key: null };
  }
  return isExact && !layer.key ? null : { path, srcW, srcH, key: null };
}

/** Answers the copy, or null when none was written. */
async function decodeOnce(
  layer: StillLayer,
  copy: Copy | null,
  steps: CopySteps,
  folder: string,
  signal: AbortSignal,
): Promise<Copy | null> {
  const { path } = layer;
  let hasFrame = false;
  const onePixel = ['-frames:v', '1', '-vf', 'scale=1:1', '-f', 'rawvideo', 'pipe:1'];
  const toCopy = copy
    ? [
        ...['-frames:v', '1', '-vf', copyFilters(layer, copy, steps).join(',')],
        ...['-update', '1', copy.path],
      ]
    : [];
  const args = ['-v', 'error', '-noautorotate', ...mediaInput(path), ...onePixel, ...toCopy];
  const end = await runProgram(getFfmpegPath(), args, {
    urgency: 'soon',
    folder,
    signal,
    onOutput: () => {
      hasFrame = true;
    },
  });
  // A file may describe colours that can't be.
  if (!hasFrame && steps.colors) {
    return await decodeOnce(layer, copy, { ...steps, colors: null }, folder, signal);
  }
  if (!hasFrame) throw new Error(`${fileNameOf(path)} is damaged: ${lastLine(end.errorText)}`);
  if (!copy || hasWritten(end)) return copy;
  // The disk may be full: the picture itself serves as well.
  await removeQuietly(join(folder, copy.path));
  return null;
}

/** A key needs all of the picture's pixels. */
function copyFilters(layer: StillLayer, { srcW, srcH }: Copy, steps: CopySteps): string[] {
  const { first, isSolid } = steps;
  const colors = steps.colors ?? TO_RGB;
  const size = `scale=${srcW}:${srcH}:${EXACT}`;
  if (isSolid) return [...first, size, colors];
  return [
    ...first,
    colors,
    ...keySteps(layer.key, 0).filters,
    ...withoutSeeThrough('gbrap16le', [size]),
    'format=rgba',
  ];
}
