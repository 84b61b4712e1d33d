import { endSpeed, hasSpeedRamp, speedAtOffset } from '#shared/speed/speedRamp';
import type { Clip } from '#shared/types/project';
import { shortNumber } from '#shared/words';
import type { Picture } from './picture';
import { roundRect } from './shapes';
import { nameLeft } from './tileNames';
import type { TileRun } from './tileRun';

const MIN_TILE_PX = 44;
const MIN_TILE_HEIGHT = 40;
const CHIP_HEIGHT = 14;
const CHIP_PAD = 4;
/** From the chip's top to the line on which its text stands. */
const BASELINE = 11;
/** From the tile's bottom to the chip's. */
const CHIP_BOTTOM = 5;

/** How fast a clip plays when that is not as it was shot, on a dark chip where pictures lie under it. */
export function drawSpeeds(picture: Picture, { row, tiles }: TileRun): void {
  if (row.height < MIN_TILE_HEIGHT) return;
  const labelled = tiles.filter(({ clip, width }) => width > MIN_TILE_PX && showsSpeed(clip));
  if (labelled.length === 0) return;
  const { ctx, theme } = picture;
  ctx.font = `700 11px ${theme.fontNumeral}`;
  const top = row.top + row.height - CHIP_BOTTOM - CHIP_HEIGHT;
  for (const tile of labelled) {
    const label = speedLabel(tile.clip);
    const left = nameLeft(picture, tile);
    if (row.track.kind === 'video') {
      ctx.fillStyle = 'rgba(0, 0, 0, 0.72)';
      ctx.beginPath();
      roundRect(ctx, left - CHIP_PAD, top, ctx.measureText(label).width + 2 * CHIP_PAD, CHIP_HEIGHT, 3);
      ctx.fill();
    }
    ctx.fillStyle = theme.textMid;
    ctx.fillText(label, left, top + BASELINE);
  }
}

function showsSpeed(clip: Clip): boolean {
  return clip.speed !== 1 || (clip.events.length > 0 && hasSpeedRamp(clip));
}

/** "2x", or from the first speed to the last: "1x > 2.5x". */
export function speedLabel(clip: Clip): string {
  const speeds = hasSpeedRamp(clip) ? [speedAtOffset(clip, 0), endSpeed(clip)] : [clip.speed];
  return speeds.map((speed) => `${shortNumber(speed)}x`).join(' > ');
}
