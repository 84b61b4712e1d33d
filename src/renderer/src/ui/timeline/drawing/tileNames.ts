import type { Tile } from '../clipRows';
import { TimelineLayout } from '../layout';
import { nameFitter } from './fittedName';
import type { Picture } from './picture';
import { thumbnailWidth } from './thumbnail';
import type { TileRun } from './tileRun';

const MIN_TILE_PX = 28;
const MIN_NAME_PX = 8;
const LEFT = 7;
const TOP = 9;

export function drawNames(picture: Picture, { row, tiles, selected }: TileRun): void {
  const named = tiles.filter(({ width }) => width > MIN_TILE_PX);
  if (named.length === 0) return;
  const { ctx, index, theme } = picture;
  ctx.font = `600 11px ${theme.fontUi}`;
  ctx.textBaseline = 'top';
  const shorten = nameFitter(ctx);
  for (const tile of named) {
    const { clip, x, width } = tile;
    const asset = index.asset(clip.assetId);
    if (!asset) continue;
    const left = nameLeft(picture, tile);
    const roomPx = x + width - left - 6;
    // Of a tile that is nearly scrolled away too little is left.
    if (roomPx < MIN_NAME_PX) continue;
    ctx.fillStyle = selected.has(clip.id) ? theme.text : theme.textMid;
    ctx.fillText(shorten(asset.name, roomPx), left, row.top + TOP);
  }
}

/** Texts stay in view while their clip's start is scrolled under the headers, and clear of its thumbnail. */
export function nameLeft({ index }: Picture, tile: Tile): number {
  const asset = index.asset(tile.clip.assetId);
  const thumbnailPx = asset?.storyboard ? thumbnailWidth(asset, tile) : 0;
  return Math.max(tile.x, TimelineLayout.headerWidth) + LEFT + thumbnailPx;
}
