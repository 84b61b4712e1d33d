/*
 * Puts a small framed picture of the page at the left of storyboard clips. thumbnailBox decides
 * whether there is room and where it goes; drawThumbnails and thumbnailWidth both rely on it, so
 * the space reported matches what is drawn. drawThumbnail then layers background, image and hint
 * inside a clipped octagon and sets the frame on top. The hint is wrapped anew at falling font
 * sizes until one fits.
 */
import type { MediaAsset } from '#shared/types/project';
import { drawChamferFrame, innerChamfer, octagonPath } from '../../storyboard/chamferFrame';
import { storyboardFont } from '../../storyboard/storyboardFont';
import { hasHint, STORYBOARD_HINT } from '../../storyboard/storyboardHint';
import type { Tile } from '../clipRows';
import { TimelineLayout } from '../layout';
import { thumbnailFor } from './clipMedia';
import type { Picture } from './picture';
import type { Surface2D } from './shapes';
import type { TileRun } from './tileRun';

const PAD = 4;
/**
 * Of the thumbnail without its padding, so a tile needs a height of at least 32.
 */
const MIN_HEIGHT = 24;
/**
 * Largest first, because drawHint stops at the first size that fits.
 */
const HINT_SIZES = [11, 10, 9, 8, 7];
const HINT_PAD = 3;

interface ThumbnailBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** The page of each storyboard clip, framed, at the left of its tile. */
export function drawThumbnails({ ctx, index, store }: Picture, { tiles }: TileRun): void {
  for (const tile of tiles) {
    const asset = index.asset(tile.clip.assetId);
    const box = asset && thumbnailBox(asset, tile);
    if (box) drawThumbnail(ctx, asset, box, store.project.canvas.backgroundColor);
  }
}

/** What the thumbnail takes of the tile's width, its margin included; 0 without one. */
export function thumbnailWidth(asset: MediaAsset, tile: Tile): number {
  const box = thumbnailBox(asset, tile);
  return box ? box.width + PAD : 0;
}

/** The thumbnail stays in view while the tile's start is scrolled under the headers. */
function thumbnailBox(asset: MediaAsset, tile: Tile): ThumbnailBox | null {
  const height = tile.height - 2 * PAD;
  // A missing or zero size is turned away here, since the width below divides by the asset's
  // height.
  if (!asset.storyboard || !asset.width || !asset.height || height < MIN_HEIGHT) return null;
  const { bevel } = thumbnailFrame(height);
  // The page keeps its proportions inside the bevel. In a tile 68 high the height is 60 and the
  // bevel 2, so a 1920 by 1080 page is 56 high and 100 wide, and the box 104 wide.
  const width = Math.round(((height - 2 * bevel) * asset.width) / asset.height) + 2 * bevel;
  const x = Math.max(tile.x, TimelineLayout.headerWidth) + PAD;
  // Dropped whole rather than squeezed once the part of the tile right of the headers is too short
  // for it and its padding.
  return x + width <= tile.x + tile.width - PAD ? { x, y: tile.top + PAD, width, height } : null;
}

export function thumbnailFrame(height: number): { bevel: number; chamfer: number } {
  // A share of the height, rounded and held within limits: at a height of 60 the bevel is 2 and
  // the chamfer 5.
  const part = (share: number, min: number, max: number) =>
    Math.min(max, Math.max(min, Math.round(height * share)));
  return { bevel: part(0.035, 2, 4), chamfer: part(0.09, 5, 14) };
}

function drawThumbnail(
  ctx: CanvasRenderingContext2D,
  asset: MediaAsset,
  { x, y, width, height }: ThumbnailBox,
  background: string,
): void {
  const { bevel, chamfer } = thumbnailFrame(height);
  const inner = [x + bevel, y + bevel, width - 2 * bevel, height - 2 * bevel] as const;
  ctx.save();
  octagonPath(ctx, ...inner, innerChamfer(chamfer, bevel));
  ctx.clip();
  // Shows while no image is at hand, and through transparent parts of one.
  ctx.fillStyle = background;
  ctx.fillRect(...inner);
  const image = thumbnailFor(asset.path, asset.version);
  if (image) ctx.drawImage(image, ...inner);
  if (hasHint(asset.storyboard)) drawHint(ctx, ...inner);
  ctx.restore();
  // Comes after restore, as the clip to the inner octagon would cut the frame away.
  drawChamferFrame(ctx, x, y, width, height, { chamfer, bevel });
}

/** The page's own hint would be too small to read: it is laid over it in the largest size that fits. */
function drawHint(ctx: Surface2D, x: number, y: number, w: number, h: number): void {
  for (const size of HINT_SIZES) {
    ctx.font = storyboardFont(size);
    // Measures with the font set just above, so that has to come first.
    const lines = wrapWords(STORYBOARD_HINT, w - 2 * HINT_PAD, (text) => ctx.measureText(text).width);
    const lineHeight = Math.round(size * 1.15);
    const textHeight = (lines?.length ?? 0) * lineHeight;
    // Too wide or too high: try the next smaller size. If none fits, no hint is drawn.
    if (!lines || textHeight > h - 2 * HINT_PAD) continue;
    const top = Math.round(y + (h - textHeight) / 2);
    ctx.fillStyle = 'rgba(0, 0, 0, 0.9)';
    ctx.fillRect(x, top - 2, w, textHeight + 4);
    ctx.fillStyle = 'white';
    ctx.textAlign = 'center';
    ctx.textBaseline = 'middle';
    // Each line is centred in its own slot: at size 11 a line is 13 high, so the middles lie 6.5
    // and 19.5 below top.
    for (const [at, line] of lines.entries()) ctx.fillText(line, x + w / 2, top + (at + 0.5) * lineHeight);
    return;
  }
}

/** Null when a single word is wider than the lines may be. */
export function wrapWords(text: string, width: number, measure: (text: string) => number): string[] | null {
  const lines: string[] = [];
  for (const word of text.split(/\s+/).filter(Boolean)) {
    if (measure(word) > width) return null;
    // Meaningless for the first word, when there is no line yet; the length check below keeps it
    // from being used.
    const longer = `${lines.at(-1)} ${word}`;
    if (lines.length > 0 && measure(longer) <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}
