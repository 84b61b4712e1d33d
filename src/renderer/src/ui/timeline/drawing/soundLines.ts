/*
 * Draws the volume line and the two cut lines over the clips of an audio row. drawSoundLines
 * gathers the tiles' pieces of one kind of line into a single path and strokes it, with the line
 * being dragged in a pass of its own so that it can stand out. traceLine adds the piece of one
 * tile, flat or following the clip's events. The dashed cuts go down first and the solid volume
 * line over them.
 */
import { hasSoundRamp, type SoundKey, soundOnLine, soundPoints } from '#shared/sound/soundLines';
import { type Clip, HIGH_CUT_OFF, LOW_CUT_OFF } from '#shared/types/project';
import type { Tile } from '../clipRows';
import { audioLineBox, hzToY, MIN_LINES_HEIGHT, type SoundBox, volumeToY } from '../hits/soundLines';
import { TimelineLayout } from '../layout';
import type { SoundLine } from '../overlay';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

export const LINE_KEYS = {
  lowCut: 'lowCutHz',
  highCut: 'highCutHz',
  volume: 'volume',
} as const satisfies Record<SoundLine, SoundKey>;

const MIN_VISIBLE_PX = 2;

/** The volume of every sound clip, and the cuts that are on: one path for all tiles of the row. */
export function drawSoundLines(picture: Picture, { row, tiles }: TileRun): void {
  const box = row.track.kind === 'audio' ? audioLineBox(row.top, row.height) : null;
  if (!box || box.height < MIN_LINES_HEIGHT) return;
  const { ctx, overlay, theme } = picture;
  const { dragLine } = overlay;
  const { globalAlpha } = ctx;
  const trace = (line: SoundLine, isDragged: boolean) => {
    const path = new Path2D();
    for (const tile of tiles) {
      // A tile's line belongs to one of the two passes: the dragged one is skipped when isDragged
      // is false, and the others when it is true.
      if ((dragLine?.clipId === tile.clip.id && dragLine.line === line) !== isDragged) continue;
      // A dragged cut is drawn even while it is off, or it would vanish under the pointer at the
      // end of its range.
      if (isDragged || line === 'volume' || isCutOn(tile.clip, LINE_KEYS[line])) {
        traceLine(path, picture, tile, line, box);
      }
    }
    return path;
  };

  ctx.setLineDash([4, 3]);
  ctx.lineWidth = 1;
  for (const line of ['lowCut', 'highCut'] as const) {
    ctx.strokeStyle = theme.textDim;
    ctx.stroke(trace(line, false));
    if (dragLine?.line !== line) continue;
    ctx.strokeStyle = theme.text;
    ctx.stroke(trace(line, true));
  }
  // The volume line is solid, so the dashes must end before it is stroked.
  ctx.setLineDash([]);
  for (const isDragged of dragLine?.line === 'volume' ? [false, true] : [false]) {
    const path = trace('volume', isDragged);
    // Dark on both sides, so that the line reads on a waveform.
    ctx.strokeStyle = 'rgba(0, 0, 0, 0.45)';
    ctx.lineWidth = 3;
    ctx.stroke(path);
    ctx.strokeStyle = theme.accent;
    ctx.lineWidth = 1;
    // Scales the alpha that was set before the call: 0.5 becomes 0.425 at rest and stays 0.5 for a
    // dragged line.
    ctx.globalAlpha = globalAlpha * (isDragged ? 1 : 0.85);
    ctx.stroke(path);
    ctx.globalAlpha = globalAlpha;
  }
}

function isCutOn(clip: Clip, key: 'lowCutHz' | 'highCutHz'): boolean {
  // A cut exactly at its limit counts as off, unless a ramp changes it somewhere in the clip.
  const isOn = key === 'lowCutHz' ? clip.lowCutHz > LOW_CUT_OFF : clip.highCutHz < HIGH_CUT_OFF;
  return isOn || hasSoundRamp(clip, key);
}

/** Straight across the visible part of the tile, or point by point where events change the value. */
function traceLine(
  path: Path2D,
  { width, viewport }: Picture,
  tile: Tile,
  line: SoundLine,
  box: SoundBox,
): void {
  const left = Math.max(TimelineLayout.headerWidth, tile.x);
  const right = Math.min(width, tile.x + tile.width);
  if (right - left < MIN_VISIBLE_PX) return;
  const key = LINE_KEYS[line];
  const toY = key === 'volume' ? volumeToY : hzToY;
  const points = tile.clip.events.length > 0 ? soundPoints(tile.clip, key) : null;
  if (!points) {
    // The half pixel centres the thin line on a pixel row, which keeps it sharp.
    const y = Math.round(toY(tile.clip[key], box)) + 0.5;
    path.moveTo(left, y);
    path.lineTo(right, y);
    return;
  }
  // Samples at both ends and at each whole pixel between: from 10.4 to 12.7 that is 10.4, 11, 12
  // and 12.7.
  for (let x = left; ; x = Math.min(right, Math.floor(x) + 1)) {
    // Time counts from the tile's own start, not from left, which may be further on when the tile
    // is partly under the headers.
    const y = toY(soundOnLine(key, points, (x - tile.x) / viewport.pixelsPerSecond), box);
    if (x === left) path.moveTo(x, y);
    else path.lineTo(x, y);
    if (x >= right) return;
  }
}
