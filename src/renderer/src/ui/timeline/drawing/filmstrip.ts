import type { Filmstrip } from '#shared/types/media';
import type { Tile } from '../clipRows';
import { TimelineLayout, timeToX } from '../layout';
import { sourceTimes } from './clipCurves';
import { filmstripFor, frameImage } from './clipMedia';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

const TOP = 22;
/** What the strip leaves of the tile: the name above it and a rim below. */
const ROOM = 26;
const MIN_LOAD_HEIGHT = 10;
const MIN_STRIP_HEIGHT = 24;
const MIN_FRAME_PX = 8;

/** Small frames of each movie side by side, each showing what its clip plays there. */
export function drawFilmstrips(picture: Picture, { row, tiles }: TileRun): void {
  if (row.track.kind !== 'video' || row.height - ROOM < MIN_LOAD_HEIGHT) return;
  const { ctx, index } = picture;
  ctx.globalAlpha *= 0.9;
  for (const tile of tiles) {
    // A sliver tells nothing of its movie, and there may be thousands of them.
    if (tile.width < MIN_FRAME_PX) continue;
    const asset = index.asset(tile.clip.assetId);
    const strip = asset?.kind === 'video' ? filmstripFor(asset.path, asset.durationSec) : null;
    if (strip) drawFilmstrip(picture, tile, strip);
  }
}

/**
 * The frames sit on a grid that begins where the file would, so they move with their clip but stay where they are
 * while its start is trimmed.
 */
function drawFilmstrip(
  { ctx, viewport, width, scale }: Picture,
  { clip, x, width: tileWidth, top, height: tileHeight }: Tile,
  strip: Filmstrip,
): void {
  const height = tileHeight - ROOM;
  const left = Math.max(x, TimelineLayout.headerWidth);
  const right = Math.min(x + tileWidth, width);
  if (height < MIN_STRIP_HEIGHT || right - left < 1) return;
  const frameWidth = Math.max(MIN_FRAME_PX, Math.round((height * strip.width) / strip.height));
  const { pixelsPerSecond } = viewport;
  const startX = timeToX(clip.timelineStartSec, viewport);
  const fileX = startX - (clip.sourceInSec / clip.speed) * pixelsPerSecond;
  // Frames that met inside a pixel of the screen would leave a line there.
  const wholePx = (px: number) => Math.round(px * scale) / scale;
  const gridX = wholePx(fileX);
  const sourceAt = sourceTimes(clip);
  const lastOffsetSec = tileWidth / pixelsPerSecond;

  for (let slot = Math.floor((left - gridX) / frameWidth); ; slot += 1) {
    const slotX = wholePx(gridX + slot * frameWidth);
    const slotEndX = wholePx(gridX + (slot + 1) * frameWidth);
    if (slotX >= right) return;
    const middleSec = (fileX + (slot + 0.5) * frameWidth - startX) / pixelsPerSecond;
    const sourceSec = Math.max(0, sourceAt(Math.min(middleSec, lastOffsetSec)));
    const frame = Math.min(strip.frames.length - 1, Math.round(sourceSec / strip.intervalSec));
    const image = frameImage(strip.frames[frame] as string);
    if (!image) continue;
    const from = Math.max(left, slotX);
    const shown = Math.min(right, slotEndX) - from;
    const perPx = image.naturalWidth / (slotEndX - slotX);
    const part = [(from - slotX) * perPx, 0, shown * perPx, image.naturalHeight] as const;
    ctx.drawImage(image, ...part, from, top + TOP, shown, height);
  }
}
