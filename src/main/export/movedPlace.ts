// A picture whose events move and scale it: a filter reads, for every frame anew, which part of the picture
// lies behind the canvas's four corners.

import { placeSource } from '#shared/compose/placeSource';
import { eventTracks, type NumberLine } from '#shared/lines/placementLines';
import type { Animation, Film, Placed, Still } from '#shared/types/exportLayer';
import { even, num } from '../ffmpeg/ffmpegFormat';
import { ColorSteps } from './colorSteps';
import { radians } from './layerGeometry';
import type { LayerTime } from './layerTime';
import { ffmpegSec } from './pictureSlice';
import { isSeeThrough, PREMULTIPLY_VIDEO } from './seeThrough';
import { tweenExpr } from './tweenExpr';

/** See-through pixels around the picture, which its edge fades into. */
const BORDER_PX = 2;
/** Larger pictures are worked on at up to this many canvases. */
const MAX_WORK_SCALE = 2;

/** Whether events move or scale the picture. Others leave it where it is, and as sharp. */
export function isMovedByEvents({ events, transform }: Pick<Placed, 'events' | 'transform'>): boolean {
  const lines = eventTracks(events, transform);
  return lines !== null && Object.values(lines).some(isMoving);
}

function isMoving(line: NumberLine): boolean {
  return line.some(({ value }) => value !== line[0]?.value);
}

function workScale(srcW: number, srcH: number, canvasW: number, canvasH: number): number {
  return Math.min(MAX_WORK_SCALE, Math.max(1, srcW / canvasW, srcH / canvasH));
}

/** Filters that give a picture of the whole canvas. */
export interface MovedPlace {
  readonly kind: 'moved';
  /** Filters that do the same for all frames of the picture. */
  readonly once: ColorSteps<'video'>;
  readonly eachFrame: ColorSteps<'video'>;
}

export function movedPlace(
  layer: Film | Still | Animation,
  index: number,
  { width: canvasW, height: canvasH }: { width: number; height: number },
  { shownFirst, fps }: LayerTime,
): MovedPlace {
  const { srcW, srcH, transform, events } = layer;
  const fitted = placeSource(srcW, srcH, canvasW, canvasH, { ...transform, scale: 1 }).width / srcW;
  const lines = eventTracks(events, transform);
  // Events count from the clip's start, the filter from the first frame that is shown.
  const shiftSec = ffmpegSec(layer.clipStartSec, shownFirst / fps);
  const over = (line: NumberLine | undefined, own: number) =>
    line ? tweenExpr(line, `((in-1)/${num(fps)})`, shiftSec) : num(own);
  const scale = `(${num(fitted)}*(${over(lines?.scale, transform.scale)}))`;
  const centerX = `(${num(canvasW / 2)}+(${over(lines?.x, transform.x)}))`;
  const centerY = `(${num(canvasH / 2)}+(${over(lines?.y, transform.y)}))`;

  const work = workScale(srcW, srcH, canvasW, canvasH);
  const workW = even(canvasW * work);
  const workH = even(canvasH * work);
  const padW = srcW + 2 * BORDER_PX;
  const padH = srcH + 2 * BORDER_PX;
  const cos = Math.cos(radians(transform.rotationDeg));
  const sin = Math.sin(radians(transform.rotationDeg));
  /** Along one side of the picture, from its middle: `right` and `down` say how that side lies on the canvas. */
  const behind = (atX: number, atY: number, right: number, down: number, source: number, factor: number) =>
    `'(((${num(atX)}-${centerX})*${num(right)}+(${num(atY)}-${centerY})*${num(down)})/${scale}` +
    `+${num(source / 2 + BORDER_PX)})*${num(factor)}'`;
  const corners = [
    [0, 0],
    [canvasW, 0],
    [0, canvasH],
    [canvasW, canvasH],
  ].map(([x = 0, y = 0], corner) => {
    const sourceX = behind(x, y, cos, sin, srcW, workW / padW);
    const sourceY = behind(x, y, -sin, cos, srcH, workH / padH);
    return `x${corner}=${sourceX}:y${corner}=${sourceY}`;
  });
  const isCanvas = workW === canvasW && workH === canvasH;
  const isClear = isSeeThrough(layer) && !(layer.kind === 'still' && layer.isSolid);
  const border = `pad=${padW}:${padH}:${BORDER_PX}:${BORDER_PX}:color=black`;
  const framed = isClear
    ? [...PREMULTIPLY_VIDEO, 'format=yuva444p', `${border}@0`]
    : ['format=yuv420p', border, clearBorder(srcW, srcH, border, index)];
  return {
    kind: 'moved',
    once: new ColorSteps(`scale=${srcW}:${srcH}`, ...framed, `scale=${workW}:${workH}`),
    eachFrame: new ColorSteps(
      `perspective=${corners.join(':')}:sense=source:eval=frame`,
      ...(isCanvas ? [] : [`scale=${canvasW}:${canvasH}`]),
      ...(isClear ? ['unpremultiply=inplace=1'] : []),
    ),
  };
}

/**
 * The border takes the colours at the picture's edge, or they would run into black, and a mask makes it see-through.
 * That is quicker than to premultiply every frame. `id` tells the graphs of several layers apart.
 */
function clearBorder(srcW: number, srcH: number, border: string, id: number): string {
  const [picture, inside] = [`[solid${id}]`, `[inside${id}]`];
  // In video, white and black are not 255 and 0.
  const full = "lut='255*gt(val,99)'";
  return [
    `fillborders=${Array(4).fill(BORDER_PX).join(':')}:smear${picture}`,
    `color=white:s=${srcW}x${srcH},trim=end_frame=1,format=gray,${border},${full}${inside}`,
    `${picture}${inside}alphamerge`,
  ].join(';');
}
