import { TimelineLayout } from '../layout';
import { lineX, type Picture } from './picture';

const HALF_WIDTH = 7;
const POINT_HEIGHT = 9;

export function drawPlayhead(picture: Picture): void {
  const { ctx, height, store, theme } = picture;
  const x = lineX(picture, store.playheadSec);
  if (x < TimelineLayout.headerWidth) return;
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
