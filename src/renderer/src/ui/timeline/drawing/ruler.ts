/*
 * Paints the ruler's background and then its ticks, from the start of the view to the right edge.
 * The zoom decides the seconds between major ticks, minor ticks divide that step, and the same
 * step tells rulerLabel whether to print hundredths.
 */
import { TimelineLayout } from '../layout';
import { MINOR_TICKS_PER_MAJOR, pickTickStep } from '../navigation';
import { lineX, type Picture } from './picture';
import { recessShade, vGradient } from './shapes';

const { headerWidth, rulerHeight } = TimelineLayout;

export function drawRuler(picture: Picture): void {
  const { ctx, width, viewport, theme } = picture;
  const rulerWidth = width - headerWidth;
  ctx.fillStyle = vGradient(ctx, 0, rulerHeight, theme.wellTop, theme.wellBottom);
  ctx.fillRect(headerWidth, 0, rulerWidth, rulerHeight);
  recessShade(ctx, headerWidth, 0, rulerWidth, 6);
  ctx.fillStyle = theme.lip;
  ctx.fillRect(headerWidth, rulerHeight - 1, rulerWidth, 1);

  const majorSec = pickTickStep(viewport.pixelsPerSecond);
  const minorSec = majorSec / MINOR_TICKS_PER_MAJOR;
  ctx.font = `500 11px ${theme.fontNumeral}`;
  ctx.textBaseline = 'top';
  // A hair earlier, so that rounding never loses the tick at the very start of the view.
  for (let tick = Math.ceil(viewport.scrollX / minorSec - 1e-6); ; tick += 1) {
    // Multiplying a whole tick number keeps rounding errors from adding up, and lets the remainder
    // below tell major ticks from minor ones.
    const sec = tick * minorSec;
    const x = lineX(picture, sec);
    if (x >= width) break;
    const isMajor = tick % MINOR_TICKS_PER_MAJOR === 0;
    ctx.fillStyle = isMajor ? theme.textMid : theme.tick;
    if (isMajor) ctx.fillRect(x, rulerHeight - 10, 1.5, 10);
    else ctx.fillRect(x, rulerHeight - 5, 1, 5);
    if (!isMajor) continue;
    ctx.fillStyle = theme.textDim;
    ctx.fillText(rulerLabel(sec, majorSec), x + 4, 5);
  }
}

/** Minutes and seconds; there are no hours. */
export function rulerLabel(sec: number, majorSec: number): string {
  // A time a hair below a full minute counts as that minute: 119.99999999999 gives 2:00 and not
  // 1:60. The rest is then slightly negative, so the next line lifts it to 0.
  const minutes = Math.floor(sec / 60 + 1e-9);
  const rest = Math.max(0, sec - 60 * minutes);
  // With a major step of 0.5 s, 62.5 reads 1:02.50; with one of 5 s, 65 reads 1:05.
  return `${minutes}:${majorSec < 1 ? rest.toFixed(2).padStart(5, '0') : rest.toFixed(0).padStart(2, '0')}`;
}
