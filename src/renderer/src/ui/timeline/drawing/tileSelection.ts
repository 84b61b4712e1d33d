/*
 * Outlines the selected tiles of a run in one glowing stroke, with all their boxes gathered into a
 * single path.
 */
import type { Picture } from './picture';
import { roundRect } from './shapes';
import { TILE_RADIUS } from './tileBodies';
import type { TileRun } from './tileRun';

const LINE_WIDTH = 1.5;

export function drawSelection({ ctx, theme }: Picture, { row, tiles, selected }: TileRun): void {
  const lit = tiles.filter(({ clip }) => selected.has(clip.id));
  if (lit.length === 0) return;
  ctx.beginPath();
  for (const { x, width } of lit) {
    // Holds the stroke within the tile's edges; a tile 1 px wide gets an inset of 0.5, so its box
    // ends at width 0, not below.
    const inset = Math.min(LINE_WIDTH, width) / 2;
    roundRect(ctx, x + inset, row.top + inset, width - 2 * inset, row.height - 2 * inset, TILE_RADIUS);
  }
  ctx.strokeStyle = theme.accent;
  ctx.lineWidth = LINE_WIDTH;
  ctx.shadowColor = theme.accentGlow;
  ctx.shadowBlur = 6;
  ctx.stroke();
}
