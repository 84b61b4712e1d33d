import type { Marker } from '#shared/types/project';
import { MARKER_HALF_PX, shownMarkers } from '../hits/markers';
import { TimelineLayout } from '../layout';
import { nameFitter } from './fittedName';
import { lineX, type Picture } from './picture';

const { headerWidth, rulerHeight } = TimelineLayout;
/** Between a marker's flag and its name, and between a name and the next flag. */
const BEFORE_NAME_PX = 3;
const AFTER_NAME_PX = 4;
const MIN_NAME_PX = 16;
const FROM_RIGHT_PX = 2;
/** A name that is cut keeps this much of its room free. */
const NAME_SLACK_PX = 6;

/** A flag with its name in the ruler, and a line down over the clips. */
export function drawMarkers(picture: Picture): void {
  const { ctx, width, height, store, viewport, theme } = picture;
  const shown = shownMarkers(store.project.markers, viewport, width);
  if (shown.length === 0) return;
  const lines = new Path2D();
  const shields = new Path2D();
  for (const { atSec } of shown) {
    const x = lineX(picture, atSec) + 0.5;
    lines.moveTo(x, rulerHeight);
    lines.lineTo(x, height);
    addShield(shields, x - 0.5);
  }
  ctx.strokeStyle = theme.tintMarker;
  ctx.lineWidth = 1;
  ctx.globalAlpha = 0.35;
  ctx.setLineDash([2, 4]);
  ctx.stroke(lines);
  ctx.globalAlpha = 1;
  ctx.fillStyle = theme.tintMarker;
  ctx.fill(shields);
  drawNames(picture, store.project.markers);
}

function addShield(path: Path2D, x: number): void {
  const [left, right] = [x - MARKER_HALF_PX, x + MARKER_HALF_PX];
  path.moveTo(left, rulerHeight - 13);
  path.lineTo(right, rulerHeight - 13);
  path.lineTo(right, rulerHeight - 6);
  path.lineTo(x, rulerHeight - 1);
  path.lineTo(left, rulerHeight - 6);
  path.closePath();
}

/** Each name has the room up to the next flag. */
export function drawNames(picture: Picture, markers: readonly Marker[]): void {
  const { ctx, width, theme } = picture;
  ctx.font = `600 10px ${theme.fontUi}`;
  ctx.textBaseline = 'alphabetic';
  const shorten = nameFitter(ctx);
  for (const [at, { atSec, name }] of markers.entries()) {
    if (!name) continue;
    const left = lineX(picture, atSec) + MARKER_HALF_PX + BEFORE_NAME_PX;
    if (left < headerWidth) continue;
    if (left > width) break;
    const next = markers[at + 1];
    const end = next ? lineX(picture, next.atSec) - MARKER_HALF_PX - AFTER_NAME_PX : width;
    const roomPx = Math.min(end, width - FROM_RIGHT_PX) - left;
    if (roomPx < MIN_NAME_PX) continue;
    const text = shorten(name, roomPx - NAME_SLACK_PX);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.75)';
    ctx.fillRect(left - 2, rulerHeight - 14, ctx.measureText(text).width + 4, 12);
    ctx.fillStyle = theme.tintMarker;
    ctx.fillText(text, left, rulerHeight - 4.5);
  }
}
