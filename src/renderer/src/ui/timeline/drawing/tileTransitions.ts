/*
 * Draws the fades and cross fades of a run's tiles. Each tile first adds its shapes to a few
 * shared paths, one for each look; these are then filled and stroked in a fixed order, dark areas
 * below lines and the lit handle on top. Times come from the clip index and are turned into x by
 * the viewport. Every shape is cut to its own tile, so the two clips at a join each draw their
 * part of the same zone.
 */
import { type Clip, MAX_TRANSITION_SEC } from '#shared/types/project';
import type { Tile } from '../clipRows';
import { crossfadeHandleSec } from '../hits/crossfadeHandles';
import { timeToX } from '../layout';
import type { Picture } from './picture';
import type { TileRun } from './tileRun';

/** Below the bar of the clip's kind. */
const TOP = 3;
/**
 * Serves as the least width of a tile and of the longest transition.
 */
const MIN_TILE_PX = 4;
/**
 * Times that differ by no more than this count as the same moment.
 */
const SAME_SEC = 1e-4;

/** All of one look in one path. */
interface Paths {
  readonly zones: Path2D;
  readonly ramps: Path2D;
  readonly lines: Path2D;
  readonly ends: Path2D;
  readonly lit: Path2D;
}

/** Fades as ramps and cross fades as crossed boxes; a cross fade is split over the two clips that it joins. */
export function drawTransitions({ ctx, index, viewport, overlay, theme }: Picture, { tiles }: TileRun): void {
  // Zoomed out so far that even the longest transition is under 4 px, nothing would be seen.
  if (MAX_TRANSITION_SEC * viewport.pixelsPerSecond < MIN_TILE_PX) return;
  const faded = tiles.filter(({ clip, width }) => width >= MIN_TILE_PX && hasTransition(index, clip));
  if (faded.length === 0) return;
  // Null when no handle is lit or its cross fade is gone; the last stroke is then left out.
  const litSec = crossfadeHandleSec(index, overlay.fadeEdge);
  const paths: Paths = {
    zones: new Path2D(),
    ramps: new Path2D(),
    lines: new Path2D(),
    ends: new Path2D(),
    lit: new Path2D(),
  };
  const toX = (sec: number) => timeToX(sec, viewport);
  for (const tile of faded) {
    const zones = index.crossfadeZones(tile.clip);
    for (const { fromSec, toSec } of zones) {
      traceZone(paths, tile, toX(fromSec), toX(toSec));
      if (litSec === null) continue;
      // Half of the 3 px line, so that the lit end lies inside the zone; the other end moves the
      // opposite way.
      if (Math.abs(litSec - fromSec) <= SAME_SEC) traceLitEnd(paths.lit, tile, toX(fromSec) + 1.5);
      if (Math.abs(litSec - toSec) <= SAME_SEC) traceLitEnd(paths.lit, tile, toX(toSec) - 1.5);
    }
    for (const { dir, fromSec, toSec } of index.window(tile.clip).fades) {
      // A fade that spans the same time as a zone is that cross fade, already traced as a crossed
      // box; a ramp would darken it twice.
      const isZone = zones.some(
        (zone) => Math.abs(zone.fromSec - fromSec) <= SAME_SEC && Math.abs(zone.toSec - toSec) <= SAME_SEC,
      );
      if (!isZone) traceFade(paths, tile, dir, toX(fromSec), toX(toSec));
    }
  }

  ctx.fillStyle = 'rgba(0, 0, 0, 0.3)';
  ctx.fill(paths.zones);
  ctx.fillStyle = 'rgba(0, 0, 0, 0.38)';
  ctx.fill(paths.ramps);
  ctx.strokeStyle = theme.textDim;
  ctx.lineWidth = 1.5;
  ctx.stroke(paths.lines);
  ctx.lineWidth = 1;
  // The dashes are for the zones' ends alone: set after the slopes are stroked, and cleared before
  // the lit end.
  ctx.setLineDash([3, 3]);
  ctx.stroke(paths.ends);
  if (litSec === null) return;
  ctx.setLineDash([]);
  ctx.strokeStyle = theme.accent;
  ctx.shadowColor = theme.accentGlow;
  ctx.shadowBlur = 6;
  ctx.lineWidth = 3;
  ctx.lineCap = 'round';
  ctx.stroke(paths.lit);
}

function hasTransition(index: Picture['index'], clip: Clip): boolean {
  // A cross fade at the clip's end can be held by the clip that touches it there, as that one's
  // `transitionIn`, so the neighbour is asked too.
  return Boolean(clip.transitionIn ?? clip.transitionOut ?? index.touchingAfter(clip)?.transitionIn);
}

function traceZone(paths: Paths, tile: Tile, fromX: number, toX: number): void {
  const top = tile.top + TOP;
  const bottom = tile.top + tile.height;
  // The zone may reach past the tile on either side; what is left of it here can be nothing.
  const left = Math.max(tile.x, fromX);
  const right = Math.min(tile.x + tile.width, toX);
  if (right <= left) return;
  paths.zones.rect(left, top, right - left, bottom - top);
  // The slopes get the whole zone's corners, not the cut ones, so that the halves meet: in a zone
  // from 100 to 200 joined at 150, both tiles have the line at mid-height at 150.
  traceSlope(paths.lines, { left, right }, [fromX, top], [toX, bottom]);
  traceSlope(paths.lines, { left, right }, [fromX, bottom], [toX, top]);
  for (const endX of [Math.round(fromX) + 0.5, Math.round(toX) - 0.5]) {
    // An end that lies on the neighbour's tile is drawn with that tile.
    if (endX < tile.x || endX > tile.x + tile.width) continue;
    paths.ends.moveTo(endX, top);
    paths.ends.lineTo(endX, bottom);
  }
}

/** The part of a straight line between two points that lies on the tile. */
function traceSlope(
  path: Path2D,
  { left, right }: { left: number; right: number },
  [fromX, fromY]: readonly [number, number],
  [toX, toY]: readonly [number, number],
): void {
  // Cannot divide by zero: callers come here only with `left < right`, and both lie between
  // `fromX` and `toX`.
  const yAt = (x: number) => fromY + ((toY - fromY) * (x - fromX)) / (toX - fromX);
  path.moveTo(left, yAt(left));
  path.lineTo(right, yAt(right));
}

function traceLitEnd(path: Path2D, { x, width, top, height }: Tile, endX: number): void {
  if (endX < x || endX > x + width) return;
  path.moveTo(endX, top + TOP + 1.5);
  path.lineTo(endX, top + height - 1.5);
}

/** The dark above the ramp is what the fade takes away. */
function traceFade(paths: Paths, tile: Tile, dir: 'in' | 'out', fromX: number, toX: number): void {
  const top = tile.top + TOP;
  const bottom = tile.top + tile.height;
  const left = Math.max(tile.x, fromX);
  const right = Math.min(tile.x + tile.width, toX);
  if (right <= left) return;
  // A fade in climbs from the bottom to the top, a fade out falls. With top 3, bottom 43 and a
  // fade in from 100 to 200, a tile that starts at 150 begins its ramp at 23.
  const [startY, endY] = dir === 'in' ? [bottom, top] : [top, bottom];
  const yAt = (x: number) => startY + ((endY - startY) * (x - fromX)) / (toX - fromX);
  // Filling closes the shape along the top edge by itself.
  paths.ramps.moveTo(left, top);
  paths.ramps.lineTo(left, yAt(left));
  paths.ramps.lineTo(right, yAt(right));
  paths.ramps.lineTo(right, top);
  traceSlope(paths.lines, { left, right }, [fromX, startY], [toX, endY]);
}
