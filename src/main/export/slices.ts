// FFmpeg opens all pictures of a graph at once, and an edit may have hundreds. Such a picture is written in
// slices of time, each with only those layers that show in it.

import { readFile, writeFile } from 'node:fs/promises';
import { cutCaptionConcat } from '#shared/captions/captionBurnList';
import { type FrameSpan, frameFrom, frameSpan } from '#shared/export/frameSpan';
import { isSampled } from '#shared/speed/sampledSpeed';
import { IDENTITY_TINT, isIdentityTint } from '#shared/tint/tintMath';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import type { TintTrack } from '#shared/types/tint';
import { listsTakeOptions } from '../ffmpeg/programs';
import { isAnimated } from './animatedLayer';
import { num } from './ffmpegFormat';
import { tintSteps } from './tintFilters';

/** As many open pictures of full HD take some 0.4 GB, in each of three slices; a larger one counts for several. */
const MAX_LAYERS = 10;
const FULL_HD_PIXELS = 1920 * 1080;
/** Files end a little before or after their stated end: a layer is not begun this close to it. */
const END_MARGIN_SEC = 1;
/** Beginning a slice takes about as long as tinting this much. */
const MIN_PLAIN_SEC = 2;
/** From here on it is worth to begin another one, as several are made at a time. */
const MIN_SLICE_SEC = 2;
/** Within a movie that takes long, where a slice has to be read from the key frame before it. */
const SLOW_SLICE_SEC = 4;

export interface PictureSlice {
  /** Frames of the whole edit. */
  readonly span: FrameSpan;
  readonly startSec: number;
  /** The slice as an edit of its own, without its sounds. */
  readonly plan: ExportPlan;
}

export function pictureSlices(plan: ExportPlan): PictureSlice[] {
  const { fps } = plan;
  const layers = plan.pictures.map((layer) => ({ layer, span: frameSpan(layer, fps) }));
  const spans = layers.map(({ span }) => span);
  const within = (slice: FrameSpan) =>
    layers.filter(({ span }) => span.first < slice.end && span.end > slice.first);

  return sliceSpans(
    spans.map(({ first }) => first),
    [
      ...tintEdges(plan),
      ...cleanEdges(spans, MIN_SLICE_SEC * fps),
      ...layers.filter(({ layer }) => isSlow(layer)).flatMap(({ span }) => edgesWithin(span, spans, fps)),
    ],
    frameFrom(plan.durationSec, fps),
    (span) => totalWeight(within(span).map(({ layer }) => layer)),
  ).map((span) => {
    const startSec = span.first / fps;
    const pictures = within(span).map(({ layer }) => movedBack(begunLate(layer, span.first, fps), startSec));
    const durationSec = (span.end - span.first) / fps;
    return {
      span,
      startSec,
      plan: { ...plan, durationSec, pictures, sounds: [], tint: tintFrom(plan, startSec) },
    };
  });
}

/** Whether the run that writes the video makes the pictures as fast as it writes them. */
export function isLight({ pictures, tint }: ExportPlan): boolean {
  const isPlain = (layer: PictureLayer) =>
    !(layer.drawn || layer.grade || layer.key || layer.isHdr || layer.transform.rotationDeg) &&
    !isAnimated(layer);
  return !tint && pictures.every(isPlain) && totalWeight(pictures) <= MAX_LAYERS;
}

function totalWeight(layers: readonly PictureLayer[]): number {
  return layers.reduce((sum, { srcW, srcH }) => sum + Math.max(1, (srcW * srcH) / FULL_HD_PIXELS), 0);
}

/** The captions to burn in are listed for the whole edit: a slice gets a list of its own beside that one. */
export async function settingsForSlice(
  settings: ExportSettings,
  { startSec, plan }: PictureSlice,
): Promise<ExportSettings> {
  if (!settings.captionsList) return settings;
  const { durationSec, fps } = plan;
  const whole = await readFile(settings.captionsList, 'utf8');
  const list = cutCaptionConcat(whole, startSec, durationSec, fps);
  const captionsList = `${settings.captionsList}.${startSec}`;
  await writeFile(captionsList, (await listsTakeOptions()) ? atFrameRate(list, fps) : list);
  return { ...settings, captionsList };
}

/** A picture file counts as one of 25 a second, and others could only follow it in that step. */
function atFrameRate(list: string, fps: number): string {
  return list.replace(/^file .*$/gm, `$&\noption framerate ${num(fps)}`);
}

/** Tinting is slow, even by nothing: where a longer stretch has no tint, it is a slice of its own. */
function tintEdges({ tint, fps, durationSec }: ExportPlan): number[] {
  const steps = tint ? tintSteps(tint, fps, durationSec) : [];
  const changes = steps.filter(
    ({ matrix }, at) => isIdentityTint(matrix) !== isIdentityTint(steps[at - 1]?.matrix ?? IDENTITY_TINT),
  );
  const frames = changes.map(({ frame }) => frame);
  const isLong = (from: number, to: number) => to - from >= MIN_PLAIN_SEC * fps;
  // Tinted and plain stretches take turns, and the first one is plain.
  return frames.filter((frame, at) =>
    at % 2 === 0
      ? isLong(frames[at - 1] ?? 0, frame)
      : isLong(frame, frames[at + 1] ?? frameFrom(durationSec, fps)),
  );
}

/** Where no layer runs on, and not too close to each other. */
function cleanEdges(layers: readonly FrameSpan[], leastFrames: number): number[] {
  const edges: number[] = [];
  let endFrame = 0;
  for (const { first, end } of layers.toSorted((a, b) => a.first - b.first)) {
    if (first >= endFrame && first - (edges.at(-1) ?? 0) >= leastFrames) edges.push(first);
    endFrame = Math.max(endFrame, end);
  }
  return edges;
}

/** Grading and keying take longer than writing the video. */
function isSlow(layer: PictureLayer): boolean {
  return !layer.isImage && Boolean(layer.keyTables || layer.gradeTable) && isReadEvenly(layer);
}

/** None where another layer would have to be begun anew with this one. */
function edgesWithin(span: FrameSpan, spans: readonly FrameSpan[], fps: number): number[] {
  const { first, end } = span;
  if (spans.some((other) => other !== span && other.first < end && other.end > first)) return [];
  const frames = Math.round(SLOW_SLICE_SEC * fps);
  const count = Math.floor((end - first) / frames) - 1;
  return Array.from({ length: Math.max(0, count) }, (_, at) => first + (at + 1) * frames);
}

/** Slices begin where a layer does, so that few layers run on from one into the next, and at these edges. */
function sliceSpans(
  layerStarts: readonly number[],
  edges: readonly number[],
  endFrame: number,
  countLayers: (span: FrameSpan) => number,
): FrameSpan[] {
  const cuts = [...new Set([...layerStarts, ...edges, endFrame])].filter(
    (frame) => frame > 0 && frame <= endFrame,
  );
  const spans: FrameSpan[] = [];
  let open: FrameSpan = { first: 0, end: 0 };
  for (const end of cuts.sort((a, b) => a - b)) {
    const isFull = countLayers({ first: open.first, end }) > MAX_LAYERS;
    if (open.end > open.first && (isFull || edges.includes(open.end))) {
      spans.push(open);
      open = { first: open.end, end };
    }
    open = { first: open.first, end };
  }
  return [...spans, open];
}

/** Not from its start on, or faster and slower. */
function isReadEvenly({ ramp, speed }: PictureLayer): boolean {
  return !ramp && !isSampled(speed);
}

/** A layer that runs on into a slice is read from shortly before it, where that shows the very same frames. */
function begunLate(layer: PictureLayer, sliceFirst: number, fps: number): PictureLayer {
  const { startSec, durSec, sourceInSec, speed, padBeforeSec, padAfterSec, fades, frames } = layer;
  const isStill = layer.isImage && !layer.isMoving;
  const { first } = frameSpan(layer, fps);
  if (first >= sliceFirst) return layer;
  const from = (newFirst: number) => ({
    ...layer,
    startSec: newFirst / fps,
    durSec: startSec + durSec - newFirst / fps,
  });
  // What FFmpeg repeats it has to read from the beginning.
  if (frames?.loops?.length) return layer;
  if (frames) return { ...from(sliceFirst), frames: { ...frames, first: sliceFirst - first } };
  if (!isReadEvenly(layer)) return layer;

  const sliceStartSec = sliceFirst / fps;
  // A fade has to be seen from its beginning.
  const fadeSec = fades.find(
    ({ fromSec, toSec }) => fromSec < sliceStartSec && toSec > sliceStartSec,
  )?.fromSec;
  const lastSec = isStill ? Infinity : startSec + durSec - padAfterSec - END_MARGIN_SEC;
  const late = from(Math.floor(Math.min(sliceStartSec, fadeSec ?? Infinity, lastSec) * fps + SLACK));
  const skippedSec = late.startSec - startSec - padBeforeSec;
  if (skippedSec <= 0) return layer;
  return {
    ...late,
    padBeforeSec: 0,
    sourceInSec: isStill ? 0 : sourceInSec + skippedSec * speed,
    sourceDurSec: isStill ? late.durSec : layer.sourceDurSec - skippedSec * speed,
  };
}

/** The tint counted from a later start: what has changed by then is in force there. */
export function tintFrom({ tint }: ExportPlan, startSec: number): TintTrack | null {
  if (!tint) return null;
  return { ...tint, events: tint.events.map((event) => ({ ...event, atSec: event.atSec - startSec })) };
}

/** A time that was made from a frame's number belongs to that frame. */
const SLACK = 1e-4;

export function movedBack(layer: PictureLayer, bySec: number): PictureLayer {
  const { motion, fades } = layer;
  return {
    ...layer,
    startSec: layer.startSec - bySec,
    clipStartSec: layer.clipStartSec - bySec,
    fades: fades.map((fade) => ({ ...fade, fromSec: fade.fromSec - bySec, toSec: fade.toSec - bySec })),
    motion: motion && { ...motion, clipStartSec: motion.clipStartSec - bySec },
  };
}
