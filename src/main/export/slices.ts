// FFmpeg opens all pictures of a graph at once, and an edit may have hundreds; and one run alone seldom keeps all cores
// busy. So a picture is made in slices of time, each with only those layers that show in it.

import { readFile, writeFile } from 'node:fs/promises';
import { cutCaptionConcat } from '#shared/captions/captionBurnList';
import { type FrameSpan, frameFrom, frameSpan } from '#shared/project/frameSpan';
import { isSampled } from '#shared/speed/sampledSpeed';
import { IDENTITY_TINT, isIdentityTint } from '#shared/tint/tintMath';
import type { ExportSettings } from '#shared/types/exportJob';
import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import type { TintTrack } from '#shared/types/tint';
import { num } from '../ffmpeg/ffmpegFormat';
import { listsTakeOptions } from '../ffmpeg/programs';
import { tintSteps } from './tintFilters';

/** The fewer are open at once, the more slices can be made at once; a larger one than full HD counts for several. */
const FEW_LAYERS = 4;
/** Where one runs on that has to be read from its start again. */
const MANY_LAYERS = 10;
const FULL_HD_PIXELS = 1920 * 1080;
/** Files end a little before or after their stated end: a layer is not begun this close to it. */
const END_MARGIN_SEC = 1;
/** Beginning a slice takes about as long as tinting this much. */
const MIN_PLAIN_SEC = 2;
/** A long one costs less, since each begins with a whole picture and has to find its place in the files. */
const SLICE_SEC = { min: 2, max: 8 };
/** About so many are made at once, and the last ones should not leave cores idle. */
const AT_ONCE = 4;

export interface PictureSlice {
  /** Frames of the whole edit. */
  readonly span: FrameSpan;
  readonly startSec: number;
  /** The slice as an edit of its own, without its sounds. */
  readonly plan: ExportPlan;
}

export function pictureSlices(plan: ExportPlan): PictureSlice[] {
  const { fps, durationSec } = plan;
  const layers = plan.pictures.map((layer) => ({ layer, span: frameSpan(layer, fps) }));
  const within = (slice: FrameSpan) =>
    layers.filter(({ span }) => span.first < slice.end && span.end > slice.first).map(({ layer }) => layer);
  const isQuick = (frame: number) => within({ first: frame, end: frame }).every(isQuickToReenter);
  const isFull = (span: FrameSpan, cut: number) =>
    layerWeight(within(span)) > (isQuick(cut) ? FEW_LAYERS : MANY_LAYERS);

  const evenCount = AT_ONCE * Math.ceil(durationSec / SLICE_SEC.max / AT_ONCE);
  const count = Math.max(
    1,
    Math.min(evenCount, durationSec / SLICE_SEC.min),
    layerWeight(plan.pictures) / FEW_LAYERS,
  );
  const spans = layers.map(({ span }) => span);
  const starts = spans.map(({ first }) => first);
  const endFrame = frameFrom(durationSec, fps);
  const frames = endFrame / count;
  const edges = [...tintEdges(plan), ...cleanEdges(spans, frames)].sort((a, b) => a - b);
  const between = edgesWithin([0, ...edges, endFrame], frames).filter(
    (frame) => isQuick(frame) && within({ first: frame, end: frame }).some(isSlow),
  );
  return sliceSpans(starts, [...edges, ...between], endFrame, isFull).map((span) => {
    const startSec = span.first / fps;
    const pictures = within(span).map((layer) => movedBack(begunLate(layer, span.first, fps), startSec));
    const slice = { ...plan, durationSec: (span.end - span.first) / fps, pictures, sounds: [] };
    return { span, startSec, plan: { ...slice, tint: tintFrom(plan, startSec) } };
  });
}

export function layerWeight(layers: readonly PictureLayer[]): number {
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

/** Where no layer runs on: of these places, those nearest to where slices of so many frames would begin. */
function cleanEdges(layers: readonly FrameSpan[], frames: number): number[] {
  const places: number[] = [];
  let endFrame = 0;
  for (const { first, end } of layers.toSorted((a, b) => a.first - b.first)) {
    if (first > 0 && first >= endFrame) places.push(first);
    endFrame = Math.max(endFrame, end);
  }
  const edges: number[] = [];
  for (const [at, place] of places.entries()) {
    const last = edges.at(-1) ?? 0;
    const wanted = last + frames;
    const isNearest = wanted - place < (places[at + 1] ?? endFrame) - wanted;
    if (isNearest && place - last >= frames / 2) edges.push(place);
  }
  return edges;
}

/** Those that share out what lies between others into parts of about so many frames. */
function edgesWithin(edges: readonly number[], frames: number): number[] {
  return edges.slice(1).flatMap((end, at) => {
    const first = edges[at] as number;
    const count = Math.round((end - first) / frames);
    return Array.from(
      { length: count },
      (_, part) => first + Math.round((part * (end - first)) / count),
    ).slice(1);
  });
}

/** Whether making its pictures takes longer than writing them, so that going back to a key frame pays. */
function isSlow({ keyTables, gradeTable }: PictureLayer): boolean {
  return Boolean(keyTables || gradeTable);
}

/** Whether a slice can begin in its midst without reading it from its start. */
function isQuickToReenter(layer: PictureLayer): boolean {
  if (layer.frames) return !layer.frames.loops?.length;
  return layer.isImage ? !layer.isMoving : isReadEvenly(layer);
}

/** Slices begin where a layer does, so that few layers run on from one into the next, and at these edges. */
function sliceSpans(
  layerStarts: readonly number[],
  edges: readonly number[],
  endFrame: number,
  isFull: (span: FrameSpan, cut: number) => boolean,
): FrameSpan[] {
  const cuts = [...new Set([...layerStarts, ...edges, endFrame])].filter(
    (frame) => frame > 0 && frame <= endFrame,
  );
  const spans: FrameSpan[] = [];
  let open: FrameSpan = { first: 0, end: 0 };
  for (const end of cuts.sort((a, b) => a - b)) {
    const isEdge = edges.includes(open.end) || isFull({ first: open.first, end }, open.end);
    if (open.end > open.first && isEdge) {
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
