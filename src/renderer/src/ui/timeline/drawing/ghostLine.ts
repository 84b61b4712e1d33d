import { GHOST_PATH, GHOST_RGB } from '../../../faywick/icons/ghostGlyph';
import { TimelineLayout } from '../layout';
import { lineX, type Picture } from './picture';

const GLYPH_PX = 14;
/** The glyph is drawn on a square of this many units, and its left side stands this far in. */
const GLYPH_UNITS = 24;
const GLYPH_LEFT = 4.5;
const GHOST_COLOR = `rgb(${GHOST_RGB.join(' ')})`;

/** Where the ghost's frame is: thinner than the playhead, with the ghost on top. */
export function drawGhost(picture: Picture): void {
  const { ctx, width, height, store } = picture;
  const { ghost } = store.view;
  if (!ghost) return;
  const x = lineX(picture, ghost.atSec);
  if (x < TimelineLayout.headerWidth - GLYPH_PX || x > width + GLYPH_PX) return;
  ctx.fillStyle = GHOST_COLOR;
  ctx.fillRect(x, GLYPH_PX, 1, height - GLYPH_PX);
  const scale = GLYPH_PX / GLYPH_UNITS;
  ctx.translate(x - GLYPH_LEFT * scale, 0);
  ctx.scale(scale, scale);
  ctx.fill(new Path2D(GHOST_PATH), 'evenodd');
}
