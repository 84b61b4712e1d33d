// A title that rolls or crawls. FFmpeg lays pictures on even lines and columns only, on which slow credits judder. So
// the picture is stacked up in copies that lie a part of a pixel further each, and every frame takes one of them.

import type { MovingTitle } from '#shared/types/exportLayer';
import { even, num } from '../ffmpeg/ffmpegFormat';
import { ColorSteps, TO_VIDEO } from './colorSteps';
import { gradeSteps } from './gradeFilters';
import type { LayerTime } from './layerTime';
import { repeatedStill } from './layerTiming';
import { ffmpegSec, type PictureSlice } from './pictureSlice';

/** Copies for each two pixels: as many as the stack has room for. */
const COPIES = [8, 4, 2];
const MAX_STACK_PIXELS = 60_000_000;

interface SlidingPicture {
  readonly steps: ColorSteps<'rgb', 'video'>;
  /** The overlay's position. */
  readonly at: string;
}

export function slidingPicture(
  { motion, grade }: MovingTitle,
  time: LayerTime,
  slice: PictureSlice,
): SlidingPicture {
  const { x0, y0, x1, y1, durSec } = motion;
  const { fps } = slice;
  const startSec = ffmpegSec(motion.startSec, slice.startSec);
  const w = even(motion.w);
  const h = even(motion.h);
  const isRoll = x0 === x1;
  const copies = COPIES.find((count) => w * h * count <= MAX_STACK_PIXELS) ?? 1;
  /** How many parts of a pixel the picture has come along its way. Both filters have to find the same. */
  const partsAt = (frame: string) => {
    const done = `clip((${frame}/${num(fps)}-${num(startSec)})/${num(Math.max(1e-6, durSec))},0,1)`;
    const [from, to] = isRoll ? [y0, y1] : [x0, x1];
    return `round((${num(from)}+(${num(to - from)})*${done})*${num(copies / 2)})`;
  };
  const frame = `round(t*${num(fps)})`;
  const copy = `mod(mod(${partsAt(`(${frame}+(${time.first - slice.first}))`)},${copies})+${copies},${copies})`;
  const place = `2*floor(${partsAt(frame)}/${copies})`;

  const shift = `-(in-1)*${num(2 / copies)}`;
  const [right, down] = isRoll ? ['', shift] : [shift, ''];
  const corners = [
    [0, 0],
    [w, 0],
    [0, h],
    [w, h],
  ].map(([x, y], corner) => `x${corner}='${x}${right}':y${corner}='${y}${down}'`);
  const copied = new ColorSteps<'rgb'>(
    `scale=${w}:${h}`,
    // Else the colour of see-through pixels would get into the letters' edges.
    'format=gbrap,premultiply=inplace=1',
    `loop=${copies - 1}:1`,
    `perspective=${corners.join(':')}:sense=source:eval=frame:interpolation=cubic`,
    'unpremultiply=inplace=1',
  );
  const stacked = new ColorSteps<'video'>(`tile=1x${copies}`, ...repeatedStill(time));
  const taken = new ColorSteps<'video'>(`crop=${w}:${h}:0:'${h}*${copy}'`);
  return {
    steps: copied
      .and(gradeSteps(grade, { isSeeThrough: true }))
      .and(TO_VIDEO)
      .and(stacked)
      .and(taken),
    at: isRoll ? `x=${Math.round(x0)}:y='${place}'` : `x='${place}':y=${Math.round(y0)}`,
  };
}
