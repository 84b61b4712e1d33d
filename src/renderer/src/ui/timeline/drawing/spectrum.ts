import type { ClipIndex } from '#shared/project/clipIndex';
import { SPECTRUM_BANDS } from '#shared/spectrum/levels';
import type { SpectrumLevels } from '#shared/types/media';
import type { Clip, Track } from '#shared/types/project';
import { onSpectrumLoaded } from '../../../state/spectra';
import type { Tile } from '../clipRows';
import type { SoundBox } from '../hits/soundLines';
import { TimelineLayout } from '../layout';
import type { Picture } from './picture';
import { levelPixels } from './spectrumColors';
import { paintSpectrum } from './spectrumPainter';
import type { TileRun } from './tileRun';

const { headerWidth } = TimelineLayout;
const MIN_HEIGHT = 4;
/** Painting goes pixel by pixel: while the view zooms, and all of it is new at every step, it is coarser. */
const ZOOMING_COLUMN_PX = 4;

export interface SpectrumTile {
  readonly tile: Tile;
  readonly spec: SpectrumLevels;
}

/** The painted columns, counted from the start of the timeline. */
interface Columns {
  readonly widthPx: number;
  readonly first: number;
  readonly count: number;
}

/**
 * The painted spectra of one run of tiles, as wide as the lanes and a pixel high for each band. They are painted
 * once per change, and for a view that moves only where something new came into sight.
 */
interface Sheet {
  readonly surface: OffscreenCanvasRenderingContext2D;
  /** Everything but the clips and the scroll that it was painted for. */
  readonly look: string;
  index: ClipIndex;
  clips: string;
  first: number;
}

const sheets = new WeakMap<Track, Sheet[]>();

let arrivals = 0;
onSpectrumLoaded(() => {
  arrivals += 1;
});

export function drawSpectra(
  picture: Picture,
  { row, order }: TileRun,
  spectra: readonly SpectrumTile[],
  box: SoundBox,
): void {
  const lanesWidth = picture.width - headerWidth;
  if (spectra.length === 0 || lanesWidth < 1 || box.height < MIN_HEIGHT) return;
  const { ctx, viewport, scale, isZooming } = picture;
  const widthPx = isZooming ? ZOOMING_COLUMN_PX : 1;
  const scrollPx = viewport.scrollX * viewport.pixelsPerSecond;
  const first = Math.floor(scrollPx / widthPx);
  const columns = { widthPx, first, count: Math.ceil(lanesWidth / widthPx) + 1 };

  const kept = sheets.get(row.track) ?? [];
  sheets.set(row.track, kept);
  const sheet = upToDate(kept[order], picture, spectra, columns);
  kept[order] = sheet;
  const left = Math.round((headerWidth + first * widthPx - scrollPx) * scale) / scale;
  ctx.drawImage(sheet.surface.canvas, left, box.top, columns.count * widthPx, box.height);
}

function upToDate(
  kept: Sheet | undefined,
  picture: Picture,
  spectra: readonly SpectrumTile[],
  columns: Columns,
): Sheet {
  const { index, viewport, theme } = picture;
  const { widthPx, first, count } = columns;
  const look = [count, widthPx, viewport.pixelsPerSecond, arrivals, theme.waveBands].join();
  const clips = spectra.map(({ tile, spec }) => clipLook(tile.clip, spec)).join();

  if (kept?.look === look && (kept.clips === clips || kept.index === index)) {
    const moved = first - kept.first;
    if (moved !== 0) {
      movePixels(kept.surface, -moved);
      const from = moved > 0 ? Math.max(0, count - moved) : 0;
      const to = moved > 0 ? count : Math.min(count, -moved);
      paintColumns(kept.surface, picture, spectra, columns, from, to);
    }
    return Object.assign(kept, { index, clips, first });
  }
  const surface = kept?.surface.canvas.width === count ? kept.surface : newSurface(count);
  paintColumns(surface, picture, spectra, columns, 0, count);
  return { surface, look, index, clips, first };
}

/** Everything about a clip that its spectrum follows. */
function clipLook(clip: Clip, { levels }: SpectrumLevels): string {
  const { assetId, timelineStartSec, sourceInSec, sourceOutSec, speed, volume, lowCutHz, highCutHz } = clip;
  const events = clip.events.length > 0 ? JSON.stringify(clip.events) : '';
  return `${assetId} ${levels.length} ${timelineStartSec} ${sourceInSec} ${sourceOutSec} ${speed} ${volume} ${lowCutHz} ${highCutHz} ${events}`;
}

function newSurface(width: number): OffscreenCanvasRenderingContext2D {
  return new OffscreenCanvas(width, SPECTRUM_BANDS).getContext('2d') as OffscreenCanvasRenderingContext2D;
}

function movePixels(surface: OffscreenCanvasRenderingContext2D, byPx: number): void {
  surface.globalCompositeOperation = 'copy';
  surface.drawImage(surface.canvas, byPx, 0);
}

/** Paints some of the columns anew, counted from the first one. */
function paintColumns(
  surface: OffscreenCanvasRenderingContext2D,
  { viewport, theme }: Picture,
  spectra: readonly SpectrumTile[],
  { widthPx, first }: Columns,
  from: number,
  to: number,
): void {
  const image = new ImageData(to - from, SPECTRUM_BANDS);
  const sheet = { pixels: new Uint32Array(image.data.buffer), width: to - from };
  const colors = levelPixels(theme.waveBands);
  const secPerColumn = widthPx / viewport.pixelsPerSecond;
  const lanesLeft = headerWidth - viewport.scrollX * viewport.pixelsPerSecond;
  const columnAt = (x: number) => Math.round((x - lanesLeft) / widthPx) - first;
  for (const { tile, spec } of spectra) {
    const start = Math.max(from, columnAt(tile.x));
    const end = Math.min(to, columnAt(tile.x + tile.width));
    if (end <= start) continue;
    const offsetSec = (first + start) * secPerColumn - tile.clip.timelineStartSec;
    const columns = { from: start - from, to: end - from, offsetSec, secPerColumn };
    paintSpectrum(sheet, tile.clip, spec, columns, colors);
  }
  surface.putImageData(image, from, 0);
}
