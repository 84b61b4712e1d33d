/*
 * Paints the ground that the clips are drawn on: a gradient over the whole well, a coloured lane
 * with a separator for each visible track, then the new-track rows. The order matters, as each
 * step covers part of the one before.
 */
import type { TrackKind } from '#shared/types/project';
import { visibleRows } from '../clipRows';
import { lanesTop, newTrackRowTop, TimelineLayout } from '../layout';
import type { Picture } from './picture';
import { recessShade, rowSeparator, vGradient } from './shapes';
import type { TimelineTheme } from './theme';

const { headerWidth, newTrackRowHeight, tileInset } = TimelineLayout;

export function drawLanes(picture: Picture): void {
  const { ctx, width, height, store, viewport, theme } = picture;
  const top = lanesTop(viewport);
  const lanesWidth = width - headerWidth;
  ctx.fillStyle = vGradient(ctx, top, height - top, theme.wellTop, theme.wellBottom);
  ctx.fillRect(headerWidth, top, lanesWidth, height - top);
  for (const { track, ...tiles } of visibleRows(store.project.tracks, viewport, height)) {
    // Tiles are inset in their row, but the lane's colour has to fill the row without gaps.
    const rowTop = tiles.top - tileInset;
    const rowHeight = tiles.height + 2 * tileInset;
    ctx.fillStyle = laneColor(theme, track.kind);
    ctx.fillRect(headerWidth, rowTop, lanesWidth, rowHeight);
    rowSeparator(ctx, headerWidth, rowTop + rowHeight, lanesWidth, theme.lip);
  }
  drawNewTrackLanes(picture);
  // Comes last because the lanes would otherwise paint over the shade at the top edge.
  recessShade(ctx, headerWidth, top, lanesWidth, 10);
}

function drawNewTrackLanes({ ctx, width, store, viewport, theme }: Picture): void {
  ctx.lineWidth = 1;
  ctx.strokeStyle = theme.textFaint;
  for (const kind of ['video', 'audio'] as const) {
    const top = newTrackRowTop(kind, store.project.tracks, viewport);
    if (top === null) continue;
    // Half of the well shows through, which sets these rows apart from real tracks.
    ctx.globalAlpha = 0.5;
    ctx.fillStyle = laneColor(theme, kind);
    ctx.fillRect(headerWidth, top, width - headerWidth, newTrackRowHeight);
    ctx.globalAlpha = 1;
    ctx.setLineDash([4, 4]);
    ctx.strokeRect(headerWidth + 3.5, top + 3.5, width - headerWidth - 7, newTrackRowHeight - 7);
    // Dashes would otherwise carry over to whatever is stroked next in this layer.
    ctx.setLineDash([]);
  }
}

function laneColor(theme: TimelineTheme, kind: TrackKind): string {
  return kind === 'video' ? theme.laneVideo : theme.laneAudio;
}
