import { isTrackVisible } from '#shared/project/tracks';
import { TIME_EPS } from '#shared/types/project';
import { type Tile, type TileRow, visibleRows } from '../clipRows';
import { TimelineLayout, timeToX, xToTime } from '../layout';
import { drawClipEvents } from './clipEvents';
import { drawFilmstrips } from './filmstrip';
import type { Picture } from './picture';
import { drawSoundLines } from './soundLines';
import { drawThumbnails } from './thumbnail';
import { drawAnchors } from './tileAnchors';
import { drawBodies } from './tileBodies';
import { drawFillers } from './tileFillers';
import { drawNames } from './tileNames';
import type { TileLayer, TileRun } from './tileRun';
import { drawSelection } from './tileSelection';
import { drawSounds } from './tileSounds';
import { drawSpeeds } from './tileSpeeds';
import { drawTransitions } from './tileTransitions';
import { drawTrimHandles } from './trimHandles';

/** Everything on the tiles joins here with one line. Each layer is drawn at the opacity of its track. */
const TILE_LAYERS: readonly TileLayer[] = [
  drawBodies,
  drawSounds,
  drawFillers,
  drawSoundLines,
  drawFilmstrips,
  drawThumbnails,
  drawNames,
  drawSpeeds,
  drawTransitions,
  drawClipEvents,
  drawSelection,
  drawAnchors,
  drawTrimHandles,
];

/** What reaches out of its tile, and how far. */
const OUTREACHING_LAYERS: readonly TileLayer[] = [drawSelection, drawTrimHandles];
export const TILE_REACH_PX = 7;

const HIDDEN_ALPHA = 0.45;
const MIN_TILE_PX = 2;
/** Between touching clips. */
const TILE_GAP_PX = 1;

export function drawClips(picture: Picture): void {
  const { ctx, height, store, viewport, band } = picture;
  const selected = new Set(store.selectedClipIds);
  for (const row of visibleRows(store.project.tracks, viewport, height)) {
    const alpha = isTrackVisible(row.track) ? 1 : HIDDEN_ALPHA;
    if (row.top >= band.bottom + TILE_REACH_PX || row.top + row.height <= band.top - TILE_REACH_PX) continue;
    const isInBand = row.top < band.bottom && row.top + row.height > band.top;
    const layers = isInBand ? TILE_LAYERS : OUTREACHING_LAYERS;
    for (const run of tileRuns(picture, row, selected)) {
      for (const drawLayer of layers) {
        resetPen(ctx, alpha);
        drawLayer(picture, run);
      }
    }
  }
}

/** What layers may leave changed. Saving the whole state takes longer than most of them take to draw. */
function resetPen(ctx: CanvasRenderingContext2D, alpha: number): void {
  ctx.globalAlpha = alpha;
  ctx.shadowBlur = 0;
  ctx.lineCap = 'butt';
  ctx.textBaseline = 'alphabetic';
  ctx.setLineDash([]);
}

/** While clips are dragged over others a later one covers an earlier one: each overlap begins a new run. */
function tileRuns(
  { index, viewport, width, scale }: Picture,
  row: TileRow,
  selected: ReadonlySet<string>,
): TileRun[] {
  const runs: (TileRun & { tiles: Tile[] })[] = [];
  let reachSec = Number.NEGATIVE_INFINITY;
  const leftSec = xToTime(TimelineLayout.headerWidth, viewport);
  const rightSec = xToTime(width, viewport);
  for (const { clip, startSec, endSec } of index.clipsBetween(row.track.id, leftSec, rightSec)) {
    // On whole device pixels edges are sharp at every zoom.
    const x = Math.round(timeToX(startSec, viewport) * scale) / scale;
    const right = Math.round(timeToX(endSec, viewport) * scale) / scale;
    const tile: Tile = {
      clip,
      x,
      width: Math.max(MIN_TILE_PX, right - x - TILE_GAP_PX),
      top: row.top,
      height: row.height,
    };
    const run = runs.at(-1);
    if (run && startSec >= reachSec - TIME_EPS) run.tiles.push(tile);
    else runs.push({ row, tiles: [tile], order: runs.length, selected });
    reachSec = Math.max(reachSec, endSec);
  }
  return runs;
}
