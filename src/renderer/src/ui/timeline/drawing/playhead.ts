/*
 * Draws the playhead as a glowing line over the full height with a triangle at its top.
 */
import { lineX, type Picture } from './picture';

const HALF_WIDTH = 7;
const POINT_HEIGHT = 9;

export function drawPlayhead(picture: Picture): void {
  const { ctx, height, store, viewport, theme } = picture;
  // scrollX is a time in seconds, so it compares directly with the playhead.
  if (store.playheadSec < viewport.scrollX) return;
  const x = lineX(picture, store.playheadSec);
  ctx.fillStyle = theme.accent;
  ctx.shadowColor = theme.accentGlow;
  ctx.shadowBlur = 6;
  ctx.fillRect(x - 1, 0, 2, height);
  ctx.beginPath();
  ctx.moveTo(x - HALF_WIDTH, 0);
  ctx.lineTo(x + HALF_WIDTH, 0);
  ctx.lineTo(x, POINT_HEIGHT);
  ctx.fill();
}
