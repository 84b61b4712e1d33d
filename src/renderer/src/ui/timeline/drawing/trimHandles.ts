/*
 * Draws a bracket on each tile of a run whose edge is being trimmed or hovered, its thickness
 * telling whether a drag has reached the end of the file.
 */
import type { Tile } from '../clipRows';
import type { ClipEdge, TimelineOverlay } from '../overlay';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

const TRIM_HOVER_PX = 3;
/** The file has nothing more to bring back. */
const TRIM_END_PX = 2 * TRIM_HOVER_PX;
const ARM_PX = 7;

/** A bracket on the edge that is being dragged, or that a press would take. */
export function drawTrimHandles({ ctx, overlay, theme }: Picture, { tiles }: TileRun): void {
  if (!overlay.trimDrag && !overlay.trimEdge) return;
  ctx.globalAlpha = 1;
  ctx.strokeStyle = theme.accent;
  ctx.shadowColor = theme.accentGlow;
  ctx.shadowBlur = 6;
  ctx.lineCap = 'round';
  for (const tile of tiles) {
    const edge = litEdge(overlay, tile.clip.id);
    // Twice as thick, 6 px instead of 3, only while a drag stands at the file's edge; hovering
    // always gives the thin one.
    if (edge) drawTrimHandle(ctx, tile, edge, overlay.trimDrag?.atFileEdge ? TRIM_END_PX : TRIM_HOVER_PX);
  }
}

function litEdge({ trimDrag, trimEdge }: TimelineOverlay, clipId: string): ClipEdge | null {
  // A drag silences the hover, and may light the same edge on several clips at once.
  if (trimDrag) return trimDrag.clipIds.includes(clipId) ? trimDrag.edge : null;
  return trimEdge?.clipId === clipId ? trimEdge.edge : null;
}

function drawTrimHandle(
  ctx: CanvasRenderingContext2D,
  { x, width: tileWidth, top, height }: Tile,
  edge: ClipEdge,
  width: number,
): void {
  const inwards = edge === 'left' ? 1 : -1;
  // Moved inwards by half the thickness, so the spine stays on the tile: a left edge at 100 with a
  // 3 px line has its spine at 101.5 and covers 100 to 103.
  const spineX = (edge === 'left' ? x : x + tileWidth) + (inwards * width) / 2;
  const upper = top + width / 2;
  const lower = top + height - width / 2;
  ctx.lineWidth = width;
  ctx.beginPath();
  // Drawn in one go, arm, spine, arm, so that the corners are joined.
  ctx.moveTo(spineX + inwards * ARM_PX, upper);
  ctx.lineTo(spineX, upper);
  ctx.lineTo(spineX, lower);
  ctx.lineTo(spineX + inwards * ARM_PX, lower);
  ctx.stroke();
}
