/*
 * Draws the events of a run's clips as outlined bands in the lower part of their tiles. Bands are
 * first gathered into two paths, one for the picked event and one for the rest, and each path is
 * then painted in one go.
 */
import { EVENT_BAND_TOP, showsEvents } from '../hits/clipEvents';
import { bandSpan } from '../hits/timedBands';
import { timeToX } from '../layout';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

/** The bands of the clips' events; the picked one is lit. */
export function drawClipEvents(picture: Picture, { row, tiles }: TileRun): void {
  const eventful = tiles.filter(showsEvents);
  if (eventful.length === 0) return;
  const { ctx, store, viewport, theme } = picture;
  const { picked } = store.view;
  const isPicked = (clipId: string, eventId: string) =>
    picked?.kind === 'event' && picked.clipId === clipId && picked.eventId === eventId;
  const top = row.top + EVENT_BAND_TOP;
  const height = row.height - EVENT_BAND_TOP - 1;
  const unlit = new Path2D();
  const lit = new Path2D();
  for (const { clip, x, width } of eventful) {
    const toX = (sec: number) => timeToX(clip.timelineStartSec + sec, viewport);
    for (const event of clip.events) {
      const { x0, x1 } = bandSpan(event, toX);
      // Cut to the tile, so that a band never reaches over a neighbour; what lies wholly outside
      // is skipped.
      const left = Math.max(x, x0);
      const right = Math.min(x + width, x1);
      if (right <= left) continue;
      const band = isPicked(clip.id, event.id) ? lit : unlit;
      // A band from 10.4 to 20.6 rounds to 10 and 21, giving a rectangle from 10.5 to 20.5 whose
      // outline fills pixels 10 to 21.
      const leftPx = Math.round(left);
      // Half a pixel in on all sides: the outline then fills whole ones.
      band.rect(leftPx + 0.5, top + 0.5, Math.max(1, Math.round(right) - leftPx - 1), height - 1);
    }
  }
  // Already holds the track's opacity, so the fainter outline multiplies it: 0.45 on a hidden
  // track becomes 0.27.
  const { globalAlpha } = ctx;
  ctx.lineWidth = 1;
  ctx.fillStyle = 'rgba(0, 0, 0, 0.45)';
  ctx.fill(unlit);
  ctx.fill(lit);
  ctx.strokeStyle = theme.textMid;
  ctx.globalAlpha = globalAlpha * 0.6;
  ctx.stroke(unlit);
  ctx.globalAlpha = globalAlpha;
  ctx.fillStyle = theme.accentSoft;
  // A second fill over the dark one, so the accent colour lies on the same ground as the other
  // bands.
  ctx.fill(lit);
  ctx.strokeStyle = theme.accent;
  ctx.stroke(lit);
}
