import { tileRow } from '../clipRows';
import { newTrackRowTop, TimelineLayout, timeToX } from '../layout';
import type { Picture } from './picture';

const { newTrackRowHeight, tileInset } = TimelineLayout;

/** Where media that is dragged from the bin would land; a track that would be made for it is the new-track row. */
export function drawLanding({ ctx, overlay, store, viewport, theme }: Picture): void {
  const { tracks } = store.project;
  ctx.fillStyle = theme.accentSoft;
  ctx.strokeStyle = theme.accent;
  ctx.lineWidth = 1.5;
  for (const { track, startSec, endSec } of overlay.landing) {
    const newRowTop = newTrackRowTop(track.kind, tracks, viewport) ?? 0;
    const { top, height } = tileRow(tracks, tracks.indexOf(track), viewport) ?? {
      top: newRowTop + tileInset,
      height: newTrackRowHeight - 2 * tileInset,
    };
    const x = timeToX(startSec, viewport);
    ctx.beginPath();
    ctx.roundRect(x + 1, top + 1, Math.max(1, timeToX(endSec, viewport) - x - 2), height - 2, 4);
    ctx.fill();
    ctx.stroke();
  }
}
