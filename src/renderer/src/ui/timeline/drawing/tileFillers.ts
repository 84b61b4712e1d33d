import type { TimelineFiller } from '#shared/types/captions';
import { timeToX } from '../layout';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

const FILL_ALPHA = 0.22;
const MIN_WIDTH = 2;
/** Narrower fillers fade: in a view of an hour they would cover the sound. */
const FULL_WIDTH = 0.5;
const EDGE_WIDTH = 1;
/** What was only heard as voice is likely, not certain, to be a filler. */
const LIKELY_DASH = [3, 3];
const NO_FILLERS: ReadonlyMap<string, readonly TimelineFiller[]> = new Map();

/** Fillers on the sounds they are heard in, from edge to edge, so that a cut can go along them. */
export function drawFillers(picture: Picture, { row, tiles }: TileRun): void {
  const { ctx, store, viewport, theme } = picture;
  const fillers = row.track.kind === 'audio' && viewport.captionRow ? store.fillers() : NO_FILLERS;
  if (fillers.size === 0) return;
  const alpha = ctx.globalAlpha;
  ctx.fillStyle = theme.tintFiller;
  ctx.strokeStyle = theme.tintFiller;
  ctx.lineWidth = EDGE_WIDTH;
  for (const { clip, x: tileLeft, width: tileWidth } of tiles) {
    for (const { startSec, endSec, kind } of fillers.get(clip.id) ?? []) {
      const left = Math.max(tileLeft, timeToX(startSec, viewport));
      const right = Math.min(tileLeft + tileWidth, timeToX(endSec, viewport));
      if (right <= left || right < 0 || left > picture.width) continue;
      const width = Math.max(MIN_WIDTH, right - left);
      const strength = alpha * Math.min(1, (right - left) / FULL_WIDTH);
      ctx.globalAlpha = strength * FILL_ALPHA;
      ctx.fillRect(left, row.top, width, row.height);
      ctx.globalAlpha = strength;
      ctx.setLineDash(kind === 'gap' ? LIKELY_DASH : []);
      ctx.beginPath();
      for (const x of [left, left + width]) {
        ctx.moveTo(x, row.top);
        ctx.lineTo(x, row.top + row.height);
      }
      ctx.stroke();
    }
  }
  ctx.globalAlpha = alpha;
}
