import type { Tile } from '../clipRows';
import { mixColors } from './colors';
import type { Picture } from './picture';
import { roundRect, type Surface2D } from './shapes';
import type { TileRun } from './tileRun';

export const TILE_RADIUS = 4;
const BAR_HEIGHT = 3;
/** Corners can't be seen on narrower tiles, and there may be thousands of them. */
const MIN_ROUND_PX = 8;

/** The ground of the tiles with the colour of their kind: one fill for all that look the same. */
export function drawBodies(picture: Picture, { row, tiles, selected }: TileRun): void {
  const { ctx, theme } = picture;
  const alike = new Map<string, { lit: Tile[]; unlit: Tile[] }>();
  for (const tile of tiles) {
    const kind = kindColor(picture, row, tile);
    let group = alike.get(kind);
    if (!group) {
      group = { lit: [], unlit: [] };
      alike.set(kind, group);
    }
    group[selected.has(tile.clip.id) ? 'lit' : 'unlit'].push(tile);
  }
  for (const [kind, { lit, unlit }] of alike) {
    if (unlit.length > 0) {
      ctx.fillStyle = bodyFill(ctx, row, { kind, top: theme.tileTop, bottom: theme.tileBottom });
      fillBodies(ctx, row, unlit);
    }
    if (lit.length > 0) {
      ctx.fillStyle = bodyFill(ctx, row, { kind, top: theme.tileLitTop, bottom: theme.tileLitBottom });
      fillBodies(ctx, row, lit);
    }
  }
}

function fillBodies(ctx: Surface2D, { top, height }: TileRun['row'], tiles: readonly Tile[]): void {
  ctx.beginPath();
  for (const { x, width } of tiles) {
    if (width < MIN_ROUND_PX) ctx.fillRect(x, top, width, height);
    else roundRect(ctx, x, top, width, height, TILE_RADIUS);
  }
  ctx.fill();
}

function kindColor({ index, theme }: Picture, row: TileRun['row'], { clip }: Tile): string {
  if (row.track.kind === 'audio') return theme.tintAudio;
  return index.asset(clip.assetId)?.kind === 'image' ? theme.tintImage : theme.tintVideo;
}

/** From the top: a bar in the kind's colour, a line of light, and the tile with a breath of that colour. */
function bodyFill(
  ctx: Surface2D,
  { top: y, height }: TileRun['row'],
  { kind, top, bottom }: { kind: string; top: string; bottom: string },
): CanvasGradient {
  const fill = ctx.createLinearGradient(0, y, 0, y + height);
  const tinted = (color: string) => mixColors(kind, 0.1, color);
  const light = mixColors('#ffffff', 0.08, tinted(top));
  const barEnd = Math.min(1, BAR_HEIGHT / height);
  const lightEnd = Math.min(1, (BAR_HEIGHT + 1) / height);
  fill.addColorStop(0, kind);
  fill.addColorStop(barEnd, kind);
  fill.addColorStop(barEnd, light);
  fill.addColorStop(lightEnd, light);
  fill.addColorStop(lightEnd, tinted(top));
  fill.addColorStop(1, tinted(bottom));
  return fill;
}
