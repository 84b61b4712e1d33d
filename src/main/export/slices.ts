// Where an edit is cut into slices. FFmpeg opens all layers of a graph at once, and an edit may have hundreds; and one
// run alone seldom keeps all cores busy. So each slice has only the layers that show in it.

import { type FrameSpan, frameFrom, frameSpan } from '#shared/project/frameSpan';
import { IDENTITY_TINT, isIdentityTint } from '#shared/tint/tintMath';
import type { ReadyLayer } from '#shared/types/exportLayer';
import type { ReadyPlan } from '#shared/types/exportPlan';
import { isReadEvenly } from './layerTime';
import { usesTables } from './looks';
import { type PictureSlice, sliceOf } from './pictureSlice';
import { tintSteps } from './tintFilters';

/** The fewer layers a slice has, the more slices can be made at once. A layer larger than full HD counts for several. */
const FEW_LAYERS = 4;
/** The most layers of a slice if the next one would begin within a file that has to be read from its start again. */
const MANY_LAYERS = 10;
const FULL_HD_PIXELS = 1920 * 1080;
/** Beginning a slice takes about as long as tinting this much. */
const MIN_PLAIN_SEC = 2;
/** Long slices cost less: each slice begins with a whole picture and has to find its place in the files. */
const SLICE_SEC = { min: 2, max: 8 };
/** About so many slices are made at once, and the last ones should not leave cores idle. */
const AT_ONCE = 3;

/** What slows FFmpeg's filters down, which use few cores, is also cut within a layer that has it: by `isSlow`. */
export function pictureSlices(
  plan: ReadyPlan,
  isSlow: (layer: ReadyLayer) => boolean = usesTables,
): PictureSlice[] {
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
  return sliceSpans(starts, [...edges, ...between], endFrame, isFull).map((span) =>
    sliceOf(plan, span, within(span)),
  );
}

export function layerWeight(layers: readonly ReadyLayer[]): number {
  return layers.reduce((sum, layer) => sum + Math.max(1, pixelsOf(layer) / FULL_HD_PIXELS), 0);
}

function pixelsOf(layer: ReadyLayer): number {
  return layer.kind === 'strip' ? layer.frames.w * layer.frames.h : layer.srcW * layer.srcH;
}

/** Tinting is slow even where it changes nothing: a longer stretch without a tint is a slice of its own. */
function tintEdges({ tint, fps, durationSec }: ReadyPlan): number[] {
  const end = frameFrom(durationSec, fps);
  const steps = tint ? tintSteps(tint, fps, { first: 0, end }) : [];
  const changes = steps.filter(
    ({ matrix }, at) => isIdentityTint(matrix) !== isIdentityTint(steps[at - 1]?.matrix ?? IDENTITY_TINT),
  );
  const frames = changes.map(({ frame }) => frame);
  const isLong = (from: number, to: number) => to - from >= MIN_PLAIN_SEC * fps;
  // Tinted and plain stretches take turns, and the first one is plain.
  return frames.filter((frame, at) =>
    at % 2 === 0 ? isLong(frames[at - 1] ?? 0, frame) : isLong(frame, frames[at + 1] ?? end),
  );
}

/** Of the places where no layer runs on, those nearest to where even slices of `frames` frames would begin. */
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
    const wanted = (Math.round(last / frames) + 1) * frames;
    const isNearest = wanted - place < (places[at + 1] ?? endFrame) - wanted;
    if (isNearest && place - last >= frames / 2) edges.push(place);
  }
  return edges;
}

/** The places that part each stretch between two edges into parts of about `frames` frames. */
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

/** Whether a slice can begin in the midst of a layer without reading its file from its start. */
function isQuickToReenter(layer: ReadyLayer): boolean {
  switch (layer.kind) {
    case 'strip':
      return !layer.frames.loops?.length;
    case 'film':
      return isReadEvenly(layer.stretch);
    case 'animation':
      return false;
    case 'still':
    case 'movingTitle':
      return true;
  }
}

/** Slices begin at the edges, and else where a layer begins, so that few layers run on from slice to slice. */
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
