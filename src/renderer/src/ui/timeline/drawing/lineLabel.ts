import type { Picture } from './picture';
import { roundRect } from './shapes';

const HEIGHT = 18;
const PADDING = 6;
const FROM_POINTER = 12;
const ABOVE_POINTER = 24;
const FROM_EDGE = 4;

/** The value of what is being dragged, right of the pointer or left of it where there is no room. */
export function drawLineLabel({ ctx, width, overlay, theme }: Picture): void {
  if (!overlay.lineLabel) return;
  const { x, y, text } = overlay.lineLabel;
  ctx.font = `600 11px ${theme.fontNumeral}`;
  ctx.textBaseline = 'middle';
  const boxWidth = Math.ceil(ctx.measureText(text).width) + 2 * PADDING;
  const fits = x + FROM_POINTER + boxWidth <= width - FROM_EDGE;
  const left = Math.round(fits ? x + FROM_POINTER : x - FROM_POINTER - boxWidth);
  const top = Math.round(y - ABOVE_POINTER);
  ctx.beginPath();
  roundRect(ctx, left + 0.5, top + 0.5, boxWidth - 1, HEIGHT - 1, 3);
  ctx.fillStyle = theme.tileLitTop;
  ctx.fill();
  ctx.strokeStyle = theme.accentSoft;
  ctx.lineWidth = 1;
  ctx.stroke();
  ctx.fillStyle = theme.text;
  ctx.fillText(text, left + PADDING, top + HEIGHT / 2 + 0.5);
}
