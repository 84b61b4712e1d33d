/*
 * Paints the column left of the lanes: its background, then a colour bar and a name for each
 * visible track, and a bar with a plus sign for each new-track row that is shown. Rows scroll, so
 * they are clipped to the space below the top of the lanes, while background and edge line cover
 * the full height.
 */
import { isTrackVisible } from '#shared/project/tracks';
import type { TrackKind } from '#shared/types/project';
import { visibleRows } from '../clipRows';
import { KEYS_ROW_HEIGHT, THIN_ROW_KEY_LEFT } from '../headerKeyPlaces';
import { lanesTop, newTrackRowTop, TimelineLayout } from '../layout';
import { nameFitter } from './fittedName';
import type { Picture } from './picture';
import { rowSeparator, vGradient } from './shapes';
import type { TimelineTheme } from './theme';

const { headerWidth, newTrackRowHeight, tileInset } = TimelineLayout;
const BAR_X = 10;
const NAME_X = 20;

/** The column of track names; the keys on it are elements of their own. */
export function drawHeaders(picture: Picture): void {
  const { ctx, height, store, viewport, theme } = picture;
  ctx.fillStyle = vGradient(ctx, 0, height, theme.housingTop, theme.housingBottom);
  ctx.fillRect(0, 0, headerWidth, height);

  ctx.save();
  const top = lanesTop(viewport);
  ctx.beginPath();
  ctx.rect(0, top, headerWidth, height - top);
  ctx.clip();
  ctx.font = `700 11px ${theme.fontUi}`;
  ctx.textBaseline = 'middle';
  const shorten = nameFitter(ctx);
  for (const { track, ...tiles } of visibleRows(store.project.tracks, viewport, height)) {
    // visibleRows answers the places of the tiles; adding the inset on both sides gives back the
    // whole row.
    const rowTop = tiles.top - tileInset;
    const rowHeight = tiles.height + 2 * tileInset;
    const isThin = rowHeight < KEYS_ROW_HEIGHT;
    // In a row with room for the keys the name keeps its distance from the top however tall the
    // row gets. In a thin one it is centred: 21 px high puts it 11 px down.
    const middle = rowTop + (isThin ? Math.round(rowHeight / 2) : 13);
    // In a thin row the keys stand beside the name, so its room ends before them instead of at the
    // column's edge.
    const name = shorten(track.name, (isThin ? THIN_ROW_KEY_LEFT : headerWidth) - NAME_X - 4);
    drawKindBar(picture, track.kind, middle);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.85)';
    // A dark copy one pixel higher goes first, so that the name itself covers it and looks
    // engraved.
    ctx.fillText(name, NAME_X, middle - 1);
    ctx.fillStyle = track.locked || !isTrackVisible(track) ? theme.textDim : theme.textMid;
    ctx.fillText(name, NAME_X, middle);
    rowSeparator(ctx, 0, rowTop + rowHeight, headerWidth, theme.lip);
  }
  drawNewTrackHeaders(picture);
  ctx.restore();

  ctx.fillStyle = 'rgba(0, 0, 0, 0.8)';
  ctx.fillRect(headerWidth - 1, 0, 1, height);
}

function drawNewTrackHeaders(picture: Picture): void {
  const { ctx, store, viewport, theme } = picture;
  for (const kind of ['video', 'audio'] as const) {
    const top = newTrackRowTop(kind, store.project.tracks, viewport);
    // There is no row to draw for this kind at the moment.
    if (top === null) continue;
    const middle = Math.round(top + newTrackRowHeight / 2);
    ctx.globalAlpha = 0.6;
    drawKindBar(picture, kind, middle);
    ctx.globalAlpha = 1;
    ctx.fillStyle = theme.textFaint;
    // The two bars of the plus sign share their centre, 5.5 px right of NAME_X and level with
    // middle.
    ctx.fillRect(NAME_X, middle - 1, 11, 2);
    ctx.fillRect(NAME_X + 4.5, middle - 5.5, 2, 11);
    rowSeparator(ctx, 0, top + newTrackRowHeight, headerWidth, theme.lip);
  }
}

function drawKindBar({ ctx, theme }: Picture, kind: TrackKind, middle: number): void {
  ctx.fillStyle = trackColor(theme, kind);
  ctx.fillRect(BAR_X, middle - 6, 3, 12);
}

function trackColor(theme: TimelineTheme, kind: TrackKind): string {
  return kind === 'video' ? theme.tintVideo : theme.tintAudio;
}
