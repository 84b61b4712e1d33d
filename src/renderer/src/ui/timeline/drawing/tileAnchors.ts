/*
 * Marks a clip's two anchors with an amber disc, an anchor glyph in it and a line down the tile.
 * Anchors are stored in source time, so drawAnchors skips those outside the clip's trimmed range
 * and maps the rest through the clip's speed to a place on the timeline.
 */
import { timelineTimeAt } from '#shared/speed/clipTime';
import { type Clip, TIME_EPS } from '#shared/types/project';
import { ANCHOR_PATH } from '../../../faywick/icons/anchorGlyph';
import { timeToX } from '../layout';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

const AMBER = 'rgb(255, 184, 28)';
const GLYPH_PX = 13;
const GLYPH_UNITS = 24;
const DISC_RADIUS = GLYPH_PX / 2 + 2.5;
const DISC_TOP = 11;

let glyph: Path2D | null = null;

/** Where neighbours are meant to join a clip, as bright on a hidden track as on any other. */
export function drawAnchors({ ctx, viewport }: Picture, { tiles }: TileRun): void {
  ctx.globalAlpha = 1;
  for (const { clip, x, width, top, height } of tiles) {
    for (const sourceSec of [clip.anchorIn, clip.anchorOut]) {
      if (typeof sourceSec !== 'number' || !isInClip(clip, sourceSec)) continue;
      const anchorX = timeToX(timelineTimeAt(clip, sourceSec), viewport);
      // Kept a pixel inside the tile, so that an anchor right at an edge still lands on its own
      // clip.
      drawAnchor(ctx, Math.min(x + width - 1, Math.max(x + 1, anchorX)), top, height);
    }
  }
}

function isInClip({ sourceInSec, sourceOutSec }: Clip, sourceSec: number): boolean {
  return sourceSec >= sourceInSec - TIME_EPS && sourceSec <= sourceOutSec + TIME_EPS;
}

function drawAnchor(ctx: CanvasRenderingContext2D, atX: number, top: number, height: number): void {
  const x = Math.floor(atX) + 0.5;
  const y = top + DISC_TOP;
  ctx.strokeStyle = AMBER;
  ctx.fillStyle = 'rgba(0, 0, 0, 0.72)';
  ctx.lineWidth = 1;
  ctx.beginPath();
  ctx.arc(x, y, DISC_RADIUS, 0, 2 * Math.PI);
  ctx.fill();
  // Continues the path of the disc after its fill, so one stroke draws both the rim and the stem.
  ctx.moveTo(x, y + DISC_RADIUS);
  ctx.lineTo(x, top + height - 2);
  ctx.stroke();

  ctx.save();
  ctx.translate(x - GLYPH_PX / 2, y - GLYPH_PX / 2);
  ctx.scale(GLYPH_PX / GLYPH_UNITS, GLYPH_PX / GLYPH_UNITS);
  // In glyph units: scaled by 13/24 it comes to about 1.2 pixels.
  ctx.lineWidth = 2.2;
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  // Parsed at first use and then shared by later anchors.
  glyph ??= new Path2D(ANCHOR_PATH);
  ctx.stroke(glyph);
  ctx.restore();
}
