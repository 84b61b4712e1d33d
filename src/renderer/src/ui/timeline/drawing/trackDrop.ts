import type { Picture } from './picture';

/** Where a dragged track would land. */
export function drawTrackDrop({ ctx, width, overlay, theme }: Picture): void {
  if (overlay.trackDropY === null) return;
  ctx.fillStyle = theme.accent;
  ctx.fillRect(0, Math.round(overlay.trackDropY) - 1, width, 2);
}
