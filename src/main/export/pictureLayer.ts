// The filters that bring a layer's file to its place, its time and its look: a chain for each kind of layer.

import type { Animation, Film, MovingTitle, ReadyLayer, Still, Strip } from '#shared/types/exportLayer';
import { ffColor, num } from '../ffmpeg/ffmpegFormat';
import { ColorSteps, TO_HD_COLORS } from './colorSteps';
import { hasAlphaFade, pictureFadeFilters } from './fadeFilters';
import { filmSteps } from './filmSteps';
import { type FixedPlace, fixedPlace } from './fixedPlace';
import { type LayerTime, layerTime, placeInTime, shownFrames } from './layerTime';
import { repeatedStill, timingFilters } from './layerTiming';
import { isMovedByEvents, type MovedPlace, movedPlace } from './movedPlace';
import { slidingPicture } from './movingTitle';
import { neededSize } from './neededSize';
import { opacityFilters, plainOpacity } from './opacityFilters';
import type { PictureSlice } from './pictureSlice';
import { isSeeThrough } from './seeThrough';
import { stillSteps } from './stillSteps';

/** A finished picture, ready to be laid on. */
export interface LaidPicture {
  /** The graph's line that makes it. */
  readonly line: string;
  readonly label: string;
  /** The overlay's position. */
  readonly at: string;
  /** Nothing shows beside it or through it. */
  readonly fillsCanvas?: boolean;
}

/**
 * From the bottom up; none when nothing of the layer shows. `id` is the number of the layer's input, and tells the
 * graphs of several layers apart.
 */
export function layerPictures(
  layer: ReadyLayer,
  id: number,
  slice: PictureSlice,
  withAlpha: boolean,
): LaidPicture[] {
  const time = layerTime(layer, slice);
  switch (layer.kind) {
    case 'strip':
      return [stripPicture(layer, id, time, withAlpha)];
    case 'movingTitle':
      return titlePictures(layer, id, time, slice);
    case 'film':
    case 'still':
    case 'animation':
      return placedPicture(layer, id, time, slice);
  }
}

/** The layer's own picture, made of its input. */
function madeOfInput(id: number, chain: readonly string[]): Pick<LaidPicture, 'line' | 'label'> {
  const label = `[p${id}]`;
  return { line: `[${id}:v:0]${chain.join(',')}${label}`, label };
}

const WHOLE_CANVAS = 'x=0:y=0';

function stripPicture({ frames }: Strip, id: number, time: LayerTime, withAlpha: boolean): LaidPicture {
  const { x, y, loops = [] } = frames;
  const chain = [
    TO_HD_COLORS,
    `format=${withAlpha ? 'yuva444p' : 'yuva420p'}`,
    ...loops.map(({ start, size, times }) => `loop=loop=${times}:size=${size}:start=${start}`),
    `settb=1/${num(time.fps)}`,
    'setpts=N',
    shownFrames(time),
    placeInTime(time),
  ];
  return { ...madeOfInput(id, chain), at: `x=${x}:y=${y}` };
}

function titlePictures(title: MovingTitle, id: number, time: LayerTime, slice: PictureSlice): LaidPicture[] {
  const { steps, at } = slidingPicture(title, time, slice);
  const fades = pictureFadeFilters(title.fades, time, true);
  const inTime = placeInTime(time);
  const chain = [...steps.filters, 'format=yuva420p', ...plainOpacity(title.opacity), ...fades, inTime];
  const words = { ...madeOfInput(id, chain), at };
  if (!title.backdrop) return [words];
  const card = colorSource(slice, ffColor(title.backdrop), time.durSec, 'yuva420p');
  const label = `[bd${id}]`;
  const line = `${[card, shownFrames(time), ...fades, inTime].join(',')}${label}`;
  return [{ line, label, at: WHOLE_CANVAS }, words];
}

function placedPicture(
  whole: Film | Still | Animation,
  id: number,
  time: LayerTime,
  slice: PictureSlice,
): LaidPicture[] {
  const isMoved = isMovedByEvents(whole);
  // Another light is slow to convert: the fewer pixels, the better.
  const isSlowGlide = whole.kind === 'film' && whole.colors.hasOtherLight && !whole.key && isMoved;
  const layer = isSlowGlide ? { ...whole, ...neededSize(whole, slice) } : whole;
  const place = isMoved ? movedPlace(layer, id, slice, time) : fixedPlace(layer, slice);
  if (!place) return [];

  const opacity = opacityFilters(layer, id, time);
  const leavesRoom = place.kind === 'moved' || place.isTurned;
  const showsOthers = isSeeThrough(layer) || leavesRoom || opacity.length > 0 || hasAlphaFade(layer.fades);
  const fillsCanvas = place.kind === 'fixed' && place.fillsCanvas && !showsOthers;
  const chain = [
    ...sourceFilters(layer, place, showsOthers, id, time),
    `format=${showsOthers ? 'yuva420p' : 'yuv420p'}`,
    ...opacity,
    ...pictureFadeFilters(layer.fades, time, showsOthers),
    ...(place.kind === 'fixed' ? place.turn : []),
    // Scaled to whole pixels, each film's pixels are a little stretched in their own way.
    ...(fillsCanvas ? ['setsar=1'] : []),
    placeInTime(time),
  ];
  const at = place.kind === 'fixed' ? place.at : WHOLE_CANVAS;
  return [{ ...madeOfInput(id, chain), at, fillsCanvas }];
}

/** From the file's pictures to those of the layer, of the size and colours in which they are laid on. */
function sourceFilters(
  layer: Film | Still | Animation,
  place: MovedPlace | FixedPlace,
  showsOthers: boolean,
  id: number,
  time: LayerTime,
): readonly string[] {
  switch (layer.kind) {
    case 'film':
      return [...timingFilters(layer, time), ...filmSteps(layer, place, showsOthers, id).filters];
    case 'still':
      return stillSteps(layer, place, new ColorSteps(...repeatedStill(time)), id).filters;
    case 'animation':
      return stillSteps(layer, place, new ColorSteps(...timingFilters(layer, time)), id).filters;
  }
}

/** A picture of one colour, as large as the canvas. */
export function colorSource(slice: PictureSlice, color: string, durSec: number, format: string): string {
  const source = `color=c=${color}:s=${slice.width}x${slice.height}:r=${num(slice.fps)}:d=${num(durSec)}`;
  const isGrey = /^(black|0x(..)\2\2$)/.test(color);
  if (isGrey) return `${source},format=${format}`;
  // One frame is enough to work on.
  const converted = `format=gbrp,${TO_HD_COLORS},format=${format}`;
  return `${source},trim=end_frame=1,${converted},loop=-1:1,trim=end=${num(durSec)}`;
}
