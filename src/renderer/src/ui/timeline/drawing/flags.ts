/*
 * Draws the flags of the view as thin lines with a pennant on top, over a tinted area if
 * flaggedArea answers one. Whether there is such an area also decides the colour of the flags.
 */
import { flaggedArea } from '../../../state/ops/marks/flags';
import { TimelineLayout, timeToX } from '../layout';
import { lineX, type Picture } from './picture';

const PENNANT_WIDTH = 9;
const PENNANT_HEIGHT = 8;
const TOP = 2;

/** One flag marks a place; two mark the area between them, in the colour of what Delete would take away. */
export function drawFlags(picture: Picture): void {
  const { ctx, width, height, store, viewport, theme } = picture;
  const { flags, ghost } = store.view;
  const range = flaggedArea(store);
  if (range) {
    const left = lineX(picture, range.startSec);
    ctx.fillStyle = theme.danger;
    ctx.globalAlpha = 0.26;
    ctx.fillRect(left, 0, lineX(picture, range.endSec) - left, height);
    ctx.globalAlpha = 1;
  }
  ctx.fillStyle = range ? theme.danger : theme.text;
  for (const sec of flags) {
    const x = lineX(picture, sec);
    // A pennant reaches to the right of its line, so a flag a little left of the lanes can still
    // show its tip.
    if (x < TimelineLayout.headerWidth - PENNANT_WIDTH || x > width + PENNANT_WIDTH) continue;
    ctx.fillRect(x, TOP, 1, height - TOP);
    // Less than a pixel apart, the ghost's glyph takes the pennant's place, and the flag keeps its
    // line.
    const isUnderGhost = ghost && Math.abs(timeToX(ghost.atSec, viewport) - timeToX(sec, viewport)) < 1;
    if (isUnderGhost) continue;
    ctx.beginPath();
    ctx.moveTo(x, TOP);
    ctx.lineTo(x + PENNANT_WIDTH, TOP + PENNANT_HEIGHT / 2);
    ctx.lineTo(x, TOP + PENNANT_HEIGHT);
    ctx.fill();
  }
}
