import type { ClipIndex } from '#shared/project/clipIndex';
import { SPECTRUM_BANDS } from '#shared/spectrum/levels';
import type { SpectrumLevels } from '#shared/types/media';
import type { Clip, Track } from '#shared/types/project';
import type { Tile } from '../clipRows';
import type { SoundBox } from '../hits/soundLines';
import { TimelineLayout, timeToX } from '../layout';
import { onSpectrumLoaded } from './clipMedia';
import type { TileRun } from './clips';
import type { Picture } from './picture';
import { levelPixels } from './spectrumColors';
import { paintSpectrum } from './spectrumPainter';

const { headerWidth } = TimelineLayout;
const MIN_HEIGHT = 4;

export interface SpectrumTile {
  readonly tile: Tile;
  readonly spec: SpectrumLevels;
}

/**
 * The painted spectra of one run of tiles, as wide as the lanes and a pixel high for each band. Painting goes pixel by pixel: it is done once per
 * change, and for a view that moves only where something new came into sight.
 */
interface Sheet {
  readonly surface: OffscreenCanvasRenderingContext2D;
  /** Everything but the clips and the scroll that it was painted for. */
  readonly look: string;
  index: ClipIndex;
  clips: string;
  scrollPx: number;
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
  const width = Math.ceil(picture.width - headerWidth);
  if (spectra.length === 0 || width < 1 || box.height < MIN_HEIGHT) return;
  const kept = sheets.get(row.track) ?? [];
  sheets.set(row.track, kept);
  const sheet = upToDate(kept[order], picture, spectra, width);
  kept[order] = sheet;
  picture.ctx.drawImage(sheet.surface.canvas, headerWidth, box.top, width, box.height);
}

function upToDate(
  kept: Sheet | undefined,
  picture: Picture,
  spectra: readonly SpectrumTile[],
  width: number,
): Sheet {
  const { index, viewport, theme } = picture;
  const scrollPx = viewport.scrollX * viewport.pixelsPerSecond;
  const look = [width, viewport.pixelsPerSecond, arrivals, theme.waveBands].join();
  const clips = spectra.map(({ tile, spec }) => clipLook(tile.clip, spec)).join();
  const movedPx = kept ? scrollPx - kept.scrollPx : 0;
  const wholePx = Math.round(movedPx);
  const isSameView = kept?.look === look && Math.abs(movedPx - wholePx) < 0.01;

  if (kept && isSameView && (kept.clips === clips || kept.index === index)) {
    if (wholePx !== 0) {
      movePixels(kept.surface, -wholePx);
      const from = wholePx > 0 ? Math.max(0, width - wholePx) : 0;
      const to = wholePx > 0 ? width : Math.min(width, -wholePx);
      paintColumns(kept.surface, picture, spectra, from, to);
    }
    return Object.assign(kept, { index, clips, scrollPx });
  }
  const surface = kept?.surface.canvas.width === width ? kept.surface : newSurface(width);
  paintColumns(surface, picture, spectra, 0, width);
  return { surface, look, index, clips, scrollPx };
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

/** Paints these columns anew, counted from the lanes' left end. */
function paintColumns(
  surface: OffscreenCanvasRenderingContext2D,
  { viewport, theme }: Picture,
  spectra: readonly SpectrumTile[],
  from: number,
  to: number,
): void {
  const image = new ImageData(to - from, SPECTRUM_BANDS);
  const sheet = { pixels: new Uint32Array(image.data.buffer), width: to - from };
  const colors = levelPixels(theme.waveBands);
  const secPerColumn = 1 / viewport.pixelsPerSecond;
  for (const { tile, spec } of spectra) {
    const first = Math.max(from, Math.ceil(tile.x - headerWidth));
    const end = Math.min(to, Math.floor(tile.x + tile.width - headerWidth));
    if (end <= first) continue;
    const offsetSec = (first + headerWidth - timeToX(tile.clip.timelineStartSec, viewport)) * secPerColumn;
    const columns = { from: first - from, to: end - from, offsetSec, secPerColumn };
    paintSpectrum(sheet, tile.clip, spec, columns, colors);
  }
  surface.putImageData(image, from, 0);
}
