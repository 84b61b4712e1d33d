import { withoutMarkup } from '#shared/captions/markup';
import { directionOf } from '#shared/readingDirection';
import type { CaptionCue, TimelineCaptionRef } from '#shared/types/captions';
import { captionsShown } from '../../../state/appSettingsStore';
import { TimelineLayout, timeToX } from '../layout';
import { mixColors } from './colors';
import type { Picture } from './picture';
import { recessShade, roundRect, rowSeparator, vGradient } from './shapes';

const { headerWidth, rulerHeight, captionRowHeight } = TimelineLayout;
const TILE_TOP = rulerHeight + 3;
const TILE_HEIGHT = captionRowHeight - 7;
const TILE_RADIUS = 3;
const BAR_HEIGHT = 2;
const MIN_TILE_PX = 2;
/** Corners can't be seen on narrower tiles. */
const MIN_ROUND_PX = 6;
const TEXT_LEFT = 6;
const TEXT_RIGHT = 4;
const MIN_TEXT_PX = 14;
/** Lines that follow each other may overlap by what times are rounded to. */
const SAME_SEC = 0.01;
/** While the preview hides captions. */
const HIDDEN_ALPHA = 0.4;
/** How much of the captions' colour lies over a tile. */
const TINT = { usual: 0.32, live: 0.55 };

interface Tile {
  readonly cue: CaptionCue;
  readonly x: number;
  readonly width: number;
}

/** The strip under the ruler, while the edit has captions. */
export function drawCaptionRow(picture: Picture): void {
  const { ctx, width, store, viewport, theme } = picture;
  if (!viewport.captionRow) return;
  const lanesWidth = width - headerWidth;
  ctx.fillStyle = vGradient(ctx, rulerHeight, captionRowHeight, theme.wellTop, theme.wellBottom);
  ctx.fillRect(headerWidth, rulerHeight, lanesWidth, captionRowHeight);
  recessShade(ctx, headerWidth, rulerHeight, lanesWidth, 6);
  rowSeparator(ctx, 0, rulerHeight + captionRowHeight - 2, width, theme.lip);
  drawLabel(picture);
  clipToStrip(picture);
  for (const tiles of inLayers(tilesOf(picture, store.captionRefs()))) drawTiles(picture, tiles, false);
}

/**
 * What changes while the edit plays: the line that is heard is lit, and lines that lie over it are drawn anew. The
 * picked one is outlined over all.
 */
export function drawCaptionMarks(picture: Picture): void {
  const { ctx, store, viewport, theme } = picture;
  if (!viewport.captionRow) return;
  clipToStrip(picture);
  const { playheadSec } = store;
  const refs = store.captionRefs();
  const isLive = ({ cue }: Pick<TimelineCaptionRef, 'cue'>) =>
    cue.startSec <= playheadSec && playheadSec < cue.endSec;
  const firstLive = refs.findIndex(isLive);
  const shown = firstLive < 0 ? [] : overlapping(refs.slice(firstLive));
  for (const tiles of inLayers(tilesOf(picture, shown))) {
    for (const lit of [false, true]) {
      drawTiles(
        picture,
        tiles.filter((tile) => isLive(tile) === lit),
        lit,
      );
    }
  }

  const { picked } = store.view;
  if (picked?.kind !== 'caption') return;
  ctx.globalAlpha = 1;
  ctx.strokeStyle = theme.accent;
  ctx.lineWidth = 1.5;
  for (const { x, width } of tilesOf(
    picture,
    refs.filter((ref) => ref.source === picked.line),
  )) {
    ctx.beginPath();
    roundRect(ctx, x + 0.5, TILE_TOP + 0.5, width - 1, TILE_HEIGHT - 1, TILE_RADIUS);
    ctx.stroke();
  }
}

function drawLabel({ ctx, theme }: Picture): void {
  const middle = rulerHeight + captionRowHeight / 2;
  ctx.fillStyle = theme.tintCaption;
  ctx.fillRect(10, middle - 6, 3, 12);
  ctx.font = `700 11px ${theme.fontUi}`;
  ctx.textBaseline = 'middle';
  ctx.fillStyle = theme.textMid;
  ctx.fillText('Captions', 20, middle);
}

function clipToStrip({ ctx, width }: Picture): void {
  ctx.beginPath();
  ctx.rect(headerWidth, rulerHeight, width - headerWidth, captionRowHeight);
  ctx.clip();
}

/** The tiles of the lines in view. */
function tilesOf({ viewport, width }: Picture, refs: readonly TimelineCaptionRef[]): Tile[] {
  const tiles: Tile[] = [];
  for (const { cue } of refs) {
    const x = timeToX(cue.startSec, viewport);
    if (x > width) break;
    const right = timeToX(cue.endSec, viewport);
    if (right >= headerWidth) tiles.push({ cue, x, width: Math.max(MIN_TILE_PX, right - x - 1) });
  }
  return tiles;
}

/** The first line with all that lie over it, and over those. */
function overlapping([first, ...later]: readonly TimelineCaptionRef[]): TimelineCaptionRef[] {
  if (!first) return [];
  const found = [first];
  let { endSec } = first.cue;
  for (const ref of later) {
    if (ref.cue.startSec > endSec - SAME_SEC) break;
    endSec = Math.max(endSec, ref.cue.endSec);
    found.push(ref);
  }
  return found;
}

/** While two people talk, the later line lies over the earlier one. Tiles of one layer never overlap. */
function inLayers(tiles: readonly Tile[]): Tile[][] {
  const layers: Tile[][] = [];
  let under: { readonly endSec: number; readonly layer: number }[] = [];
  for (const tile of tiles) {
    const { startSec, endSec } = tile.cue;
    under = under.filter((one) => one.endSec > startSec + SAME_SEC);
    // What is too narrow for words needs no order.
    const layer = tile.width < MIN_TEXT_PX ? 0 : Math.max(-1, ...under.map((one) => one.layer)) + 1;
    under.push({ endSec, layer });
    layers[layer] ??= [];
    layers[layer].push(tile);
  }
  return layers;
}

/** One fill for all tiles: there may be thousands in view. */
function drawTiles(picture: Picture, tiles: readonly Tile[], isLive: boolean): void {
  if (tiles.length === 0) return;
  const { ctx, theme } = picture;
  ctx.globalAlpha = captionsShown() ? 1 : HIDDEN_ALPHA;
  const tinted = (color: string) => mixColors(theme.tintCaption, isLive ? TINT.live : TINT.usual, color);
  const fill = ctx.createLinearGradient(0, TILE_TOP, 0, TILE_TOP + TILE_HEIGHT);
  const barEnd = BAR_HEIGHT / TILE_HEIGHT;
  fill.addColorStop(0, theme.tintCaption);
  fill.addColorStop(barEnd, theme.tintCaption);
  fill.addColorStop(barEnd, tinted(isLive ? theme.tileLitTop : theme.tileTop));
  fill.addColorStop(1, tinted(isLive ? theme.tileLitBottom : theme.tileBottom));
  ctx.fillStyle = fill;
  ctx.beginPath();
  for (const { x, width } of tiles) {
    if (width < MIN_ROUND_PX) ctx.rect(x, TILE_TOP, width, TILE_HEIGHT);
    else roundRect(ctx, x, TILE_TOP, width, TILE_HEIGHT, TILE_RADIUS);
  }
  ctx.fill();
  ctx.fillStyle = 'rgba(0, 0, 0, 0.6)';
  for (const { x, width } of tiles) {
    if (width < MIN_ROUND_PX) continue;
    // Also on the left, where another line may go on under this one.
    for (const edge of [x - 1, x + width - 1]) {
      ctx.fillRect(edge, TILE_TOP + TILE_RADIUS, 1, TILE_HEIGHT - 2 * TILE_RADIUS);
    }
  }
  ctx.font = `500 12px ${theme.fontUi}`;
  ctx.textBaseline = 'middle';
  ctx.fillStyle = isLive ? theme.text : theme.textMid;
  for (const tile of tiles) drawWords(picture, tile);
}

/** Writes a line's words from the side on which they begin, as far as there is room. */
function drawWords({ ctx, width: viewWidth }: Picture, { cue, x, width }: Tile): void {
  const left = Math.max(x, headerWidth) + TEXT_LEFT;
  const right = x + width;
  if (right - left < MIN_TEXT_PX) return;
  const words = withoutMarkup(cue.text);
  ctx.save();
  ctx.beginPath();
  ctx.rect(left, TILE_TOP, right - TEXT_RIGHT - left, TILE_HEIGHT);
  ctx.clip();
  ctx.direction = directionOf(words);
  const from = ctx.direction === 'rtl' ? Math.min(right, viewWidth) - TEXT_RIGHT : left;
  ctx.fillText(words, from, TILE_TOP + TILE_HEIGHT / 2 + 1);
  ctx.restore();
}
