/*
 * Draws two short-lived marks below the ruler: a dashed line at the snap time, and a white glowing
 * line that fades out. Drawing the flash also ends it, as its age is measured here and the
 * overlay's entry is cleared once it is too old.
 */
import { TimelineLayout } from '../layout';
import { lineX, type Picture } from './picture';

const FLASH_MS = 240;

/** Where a drag has snapped to, and the flash of a cut that was just made. */
export function drawGuides(picture: Picture): void {
  const { ctx, height, overlay, theme } = picture;
  const top = TimelineLayout.rulerHeight;
  if (overlay.snapLineSec !== null) {
    const x = lineX(picture, overlay.snapLineSec) + 0.5;
    ctx.strokeStyle = theme.textMid;
    ctx.lineWidth = 1;
    ctx.setLineDash([3, 3]);
    ctx.beginPath();
    ctx.moveTo(x, top);
    ctx.lineTo(x, height);
    ctx.stroke();
  }
  if (!overlay.flash) return;
  const ageMs = performance.now() - overlay.flash.startMs;
  if (ageMs >= FLASH_MS) {
    overlay.flash = null;
    return;
  }
  // Fades evenly: 60 ms after the cut the line is at 0.75.
  ctx.globalAlpha = 1 - ageMs / FLASH_MS;
  ctx.shadowColor = theme.accent;
  ctx.shadowBlur = 14;
  ctx.fillStyle = 'white';
  ctx.fillRect(lineX(picture, overlay.flash.sec) - 1, top, 2, height - top);
}
