// The chain of filters that brings one layer's file to its place, its time and its look.

import type { ExportPlan, PictureLayer } from '#shared/types/exportPlan';
import { ffColor, num } from '../ffmpeg/ffmpegFormat';
import { animatedLayer, isAnimated } from './animatedLayer';
import { hasAlphaFade, pictureFadeFilters } from './fadeFilters';
import { asRgb, gradeFilters, gradeVideoFilters } from './gradeFilters';
import { keyFilters, keyReach } from './keyFilters';
import { aroundPart, type PicturePart, placeLayer, radians } from './layerGeometry';
import { placeInTime, repeatedStill, shownFrames, timingFilters } from './layerTiming';
import { neededSize } from './neededSize';
import { opacityFilters } from './opacityFilters';
import { isSeeThrough, withoutSeeThrough } from './seeThrough';
import { slidingStill } from './slidingStill';
import { sourceFitFilters } from './sourceFit';

/** A finished picture, ready to be laid on. */
export interface LaidPicture {
  lines: string[];
  label: string;
  /** The overlay's position. */
  at: string;
  /** Nothing shows beside it or through it. */
  fillsCanvas?: boolean;
}

/** Pictures and plain colours come as RGB, the finished layer keeps them as HD video does. */
const TO_HD_COLORS = 'scale=out_color_matrix=bt709';
const TO_VIDEO = [TO_HD_COLORS, 'format=yuva420p'];

/** From the bottom up; none when nothing of the layer shows. */
export function layerPictures(
  whole: PictureLayer,
  index: number,
  input: number,
  plan: ExportPlan,
  withAlpha = false,
): LaidPicture[] {
  const isHdrGlide = whole.isHdr && !whole.key && isAnimated(whole);
  const layer = isHdrGlide ? { ...whole, ...neededSize(whole, plan) } : whole;
  const source = `[${input}:v:0]`;
  const label = `[p${index}]`;
  const inTime = placeInTime(layer, plan.fps);
  if (layer.drawn || layer.frames) {
    if (!layer.frames) return [];
    const { x, y, loops = [] } = layer.frames;
    const repeated = loops.map(({ start, size, times }) => `loop=loop=${times}:size=${size}:start=${start}`);
    const chain = [
      `format=${withAlpha ? 'yuva444p' : 'yuva420p'}`,
      ...repeated,
      `settb=1/${num(plan.fps)}`,
      'setpts=N',
      shownFrames(layer, plan.fps),
      inTime,
    ];
    return [{ lines: [`${source}${chain.join()}${label}`], label, at: `x=${x}:y=${y}` }];
  }

  const place = placement(layer, plan, index);
  if (!place) return [];
  const opacity = opacityFilters(layer, index, plan.fps);
  const showsOthers =
    isSeeThrough(layer) || place.isSeeThrough || opacity.length > 0 || hasAlphaFade(layer.fades);
  const fades = pictureFadeFilters(layer, plan.fps, showsOthers);
  const fillsCanvas = place.fillsCanvas && !showsOthers;
  const chain = [
    ...(layer.isImage
      ? stillSteps(layer, place, plan.fps, index)
      : [...timingFilters(layer, plan.fps), ...movieSteps(layer, place, showsOthers, index)]),
    `format=${showsOthers ? 'yuva420p' : 'yuv420p'}`,
    ...opacity,
    ...fades,
    ...place.turn,
    // Scaling to whole pixels leaves them a little stretched, each film in its own way.
    ...(fillsCanvas ? ['setsar=1'] : []),
    inTime,
  ];
  const picture = { lines: [`${source}${chain.join(',')}${label}`], label, at: place.at, fillsCanvas };
  if (!layer.backdrop) return [picture];

  const backdrop = `[bd${index}]`;
  const card = colorSource(plan, ffColor(layer.backdrop), layer.durSec, 'yuva420p');
  const line = `${[card, shownFrames(layer, plan.fps), ...fades, inTime].join(',')}${backdrop}`;
  return [{ lines: [line], label: backdrop, at: 'x=0:y=0' }, picture];
}

/** Stills are RGB, and graded as such. What all their frames have in common is done once, before they are repeated. */
function stillSteps(
  layer: PictureLayer,
  { filters, moving }: Placement,
  fps: number,
  index: number,
): string[] {
  if (layer.motion) return [...filters, ...repeatedStill(layer, fps), ...moving];
  // A photo may have been saved anew with more or fewer pixels since it was imported.
  const keyed = [`scale=${layer.srcW}:${layer.srcH}`, ...keyFilters(layer, index)];
  const toVideo = [...gradeFilters(layer, true), ...TO_VIDEO];
  const inTime = layer.isMoving ? timingFilters(layer, fps) : repeatedStill(layer, fps);
  // Only video can be moved by events.
  if (isAnimated(layer)) return [...keyed, ...toVideo, ...filters, ...inTime, ...moving];
  return [...keyed, ...withoutSeeThrough('gbrap', filters), ...toVideo, ...inTime];
}

/**
 * A movie is graded when it has the colours of HD video, and as late as can be: then there are fewest pixels. A key
 * comes before that, and needs all of them.
 */
function movieSteps(
  layer: PictureLayer,
  { keyedPart, filters, moving }: Placement,
  showsOthers: boolean,
  index: number,
): string[] {
  const { srcW, srcH, isHdr, isDeep } = layer;
  const place =
    isSeeThrough(layer) && !isAnimated(layer)
      ? withoutSeeThrough(isDeep ? 'yuva444p16le' : 'yuva444p', filters)
      : [...filters, ...moving];
  const colors = layer.colorFilter ? [layer.colorFilter] : [];
  const fit = sourceFitFilters(layer, showsOthers);
  const grade = gradeVideoFilters(layer, showsOthers);
  const stored = isHdr ? [`scale=${srcW}:${srcH}`, 'setsar=1'] : [];
  if (layer.key) {
    const key = asRgb(keyFilters(layer, index));
    return [...stored, ...colors, ...fit, ...keyedPart, ...key, ...place, ...grade];
  }
  if (isHdr) {
    // These colours are slow to convert, so where it can that waits as well.
    if (!isAnimated(layer)) return [...stored, ...place, ...colors, ...grade];
    return [...stored, ...colors, ...fit, ...place, ...grade];
  }
  // What events move has 8 bits for each colour.
  if (isDeep && isAnimated(layer)) return [...colors, ...fit, ...grade, ...place];
  return [...colors, ...fit, ...place, ...grade];
}

/** A picture of one colour, as large as the canvas. */
export function colorSource(plan: ExportPlan, color: string, durSec: number, format: string): string {
  const source = `color=c=${color}:s=${plan.width}x${plan.height}:r=${num(plan.fps)}:d=${num(durSec)}`;
  const isGrey = /^(black|0x(..)\2\2$)/.test(color);
  if (isGrey) return `${source},format=${format}`;
  // One frame is enough to work on.
  const converted = `format=gbrp,${TO_HD_COLORS},format=${format}`;
  return `${source},trim=end_frame=1,${converted},loop=-1:1,trim=end=${num(durSec)}`;
}

interface Placement {
  /** They leave of a movie what its key has to look at. */
  keyedPart: string[];
  /** They bring the picture to its size, and are the same for all its frames. */
  filters: string[];
  /** They move it, frame by frame. */
  moving: string[];
  /** They turn a movie; what may be see-through is turned with the others. */
  turn: string[];
  isSeeThrough: boolean;
  fillsCanvas: boolean;
  at: string;
}

/** Null when nothing of the picture shows. */
function placement(layer: PictureLayer, { width, height, fps }: ExportPlan, index: number): Placement | null {
  if (layer.motion) {
    const toVideo = [...gradeFilters(layer, true), ...TO_VIDEO];
    return {
      keyedPart: [],
      ...slidingStill(layer, layer.motion, fps, toVideo),
      turn: [],
      isSeeThrough: true,
      fillsCanvas: false,
    };
  }
  if (isAnimated(layer)) {
    const { filters, moving, overlayAt } = animatedLayer(layer, index, width, height, fps);
    return {
      keyedPart: [],
      filters,
      moving,
      turn: [],
      at: overlayAt,
      isSeeThrough: true,
      fillsCanvas: false,
    };
  }
  const placed = placeLayer(layer.srcW, layer.srcH, width, height, layer.transform);
  if (!placed) return null;
  const { crop, outW, outH, cut, x, y, rotateDeg } = placed;
  const isScaled = outW !== (crop?.w ?? layer.srcW) || outH !== (crop?.h ?? layer.srcH);
  const angle = num(radians(rotateDeg));
  const keyed = layer.key && !layer.isImage && crop ? aroundPart(crop, layer, keyReach(layer.key)) : null;
  const turn = rotateDeg ? [`rotate=${angle}:ow=rotw(${angle}):oh=roth(${angle}):c=black@0`] : [];
  return {
    keyedPart: keyed ? [cropFilter(keyed)] : [],
    filters: [
      ...(crop ? [cropFilter({ ...crop, x: crop.x - (keyed?.x ?? 0), y: crop.y - (keyed?.y ?? 0) })] : []),
      ...(cut
        ? [`scale=${cut.scaledW}:${cut.scaledH}`, `crop=${outW}:${outH}:${cut.x}:${cut.y}:exact=1`]
        : isScaled
          ? [`scale=${outW}:${outH}`]
          : []),
      ...(isSeeThrough(layer) ? turn : []),
    ],
    moving: [],
    turn: isSeeThrough(layer) || !rotateDeg ? [] : withoutSeeThrough('yuva444p', turn),
    isSeeThrough: rotateDeg !== 0,
    fillsCanvas: outW === width && outH === height,
    at: `x=${x}:y=${y}`,
  };
}

function cropFilter({ x, y, w, h }: PicturePart): string {
  return `crop=${w}:${h}:${x}:${y}`;
}
