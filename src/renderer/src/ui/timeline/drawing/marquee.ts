/*
 * Draws the selection rectangle of a drag, faintly filled and with a stronger rim.
 */
import type { Picture } from './picture';

export function drawMarquee({ ctx, overlay, theme }: Picture): void {
  if (!overlay.marquee) return;
  const { x1, y1, x2, y2 } = overlay.marquee;
  // The drag may run in any direction: from x 120.4 back to 80.2 gives a left of 80.5 and a width
  // of 40.
  const left = Math.round(Math.min(x1, x2)) + 0.5;
  const top = Math.round(Math.min(y1, y2)) + 0.5;
  const width = Math.round(Math.abs(x2 - x1));
  const height = Math.round(Math.abs(y2 - y1));
  ctx.fillStyle = theme.accent;
  ctx.strokeStyle = theme.accent;
  ctx.lineWidth = 1;
  ctx.globalAlpha = 0.12;
  ctx.fillRect(left, top, width, height);
  ctx.globalAlpha = 0.9;
  ctx.strokeRect(left, top, width, height);
}
