// A title that rolls or crawls. FFmpeg lays pictures on even lines and columns only, on which slow credits judder. So
// the picture is stacked up in copies that lie a part of a pixel further each, and every frame takes one of them.

import { frameSpan } from '#shared/project/frameSpan';
import type { LayerMotion, PictureLayer } from '#shared/types/exportPlan';
import { even, num } from '../ffmpeg/ffmpegFormat';

/** Copies for each two pixels: as many as the stack has room for. */
const COPIES = [8, 4, 2];
const MAX_STACK_PIXELS = 60_000_000;

interface SlidingStill {
  /** They make the stack, as video. */
  readonly filters: string[];
  /** They take the frame's copy from it. */
  readonly moving: string[];
  readonly at: string;
}

export function slidingStill(
  layer: PictureLayer,
  motion: LayerMotion,
  fps: number,
  toVideo: readonly string[],
): SlidingStill {
  const { x0, y0, x1, y1, clipStartSec, clipDurSec } = motion;
  const w = even(motion.w);
  const h = even(motion.h);
  const isRoll = x0 === x1;
  const copies = COPIES.find((count) => w * h * count <= MAX_STACK_PIXELS) ?? 1;
  /** How many parts of a pixel the picture has come along its way. Both filters have to find the same. */
  const partsAt = (frame: string) => {
    const done = `clip((${frame}/${num(fps)}-${num(clipStartSec)})/${num(Math.max(1e-6, clipDurSec))},0,1)`;
    const [from, to] = isRoll ? [y0, y1] : [x0, x1];
    return `round((${num(from)}+(${num(to - from)})*${done})*${num(copies / 2)})`;
  };
  const frame = `round(t*${num(fps)})`;
  const copy = `mod(mod(${partsAt(`(${frame}+(${frameSpan(layer, fps).first}))`)},${copies})+${copies},${copies})`;
  const place = `2*floor(${partsAt(frame)}/${copies})`;

  const shift = `-(in-1)*${num(2 / copies)}`;
  const [right, down] = isRoll ? ['', shift] : [shift, ''];
  const corners = [
    [0, 0],
    [w, 0],
    [0, h],
    [w, h],
  ].map(([x, y], corner) => `x${corner}='${x}${right}':y${corner}='${y}${down}'`);
  return {
    filters: [
      `scale=${w}:${h}`,
      // Else the colour of see-through pixels would get into the letters' edges.
      'format=gbrap,premultiply=inplace=1',
      `loop=${copies - 1}:1`,
      `perspective=${corners.join(':')}:sense=source:eval=frame:interpolation=cubic`,
      'unpremultiply=inplace=1',
      ...toVideo,
      `tile=1x${copies}`,
    ],
    moving: [`crop=${w}:${h}:0:'${h}*${copy}'`],
    at: isRoll ? `x=${Math.round(x0)}:y='${place}'` : `x='${place}':y=${Math.round(y0)}`,
  };
}
