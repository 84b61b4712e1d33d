import type { SpectrumLevels } from '#shared/types/media';
import { type Clip, HIGH_CUT_OFF, LOW_CUT_OFF, MAX_VOLUME } from '#shared/types/project';
import { soundValues, sourceTimes } from './clipCurves';
import type { LevelPixels } from './spectrumColors';

/** More would be read for a pixel only when zoomed far out, where it makes no difference to the eye. */
const MAX_COLS_PER_PX = 8;
const FULL_SCALE = 255;

/** Columns of pixels to be filled, a row for each band with the highest on top. */
export interface SpectrumSheet {
  readonly pixels: Uint32Array;
  readonly width: number;
}

/** Which columns of the sheet a clip gets, and the clip's time in them. */
export interface ClipColumns {
  readonly from: number;
  readonly to: number;
  /** At the first column. */
  readonly offsetSec: number;
  readonly secPerColumn: number;
}

/** Paints what the clip plays in those columns. */
export function paintSpectrum(
  { pixels, width }: SpectrumSheet,
  clip: Clip,
  spec: SpectrumLevels,
  { from, to, offsetSec, secPerColumn }: ClipColumns,
  { heard, cut }: LevelPixels,
): void {
  const { bands } = spec;
  const sourceAt = sourceTimes(clip);
  const volumeAt = soundValues(clip, 'volume');
  const lowCutAt = soundValues(clip, 'lowCutHz');
  const highCutAt = soundValues(clip, 'highCutHz');
  const loudest = new Uint8Array(bands);

  for (let x = from; x < to; x += 1) {
    const sec = offsetSec + (x - from) * secPerColumn;
    const columns = spectrumColumns(spec, sourceAt(sec), sourceAt(sec + secPerColumn));
    const gain = Math.round(gainToLevels(Math.min(MAX_VOLUME, volumeAt(sec)), spec.floorDb));
    if (!columns || gain <= -FULL_SCALE) continue;
    readLoudest(spec, columns, loudest);
    const { first, last } = heardBands(spec, lowCutAt(sec), highCutAt(sec));
    for (let band = 0; band < bands; band += 1) {
      const level = (loudest[band] as number) + gain;
      if (level <= 0) continue;
      const table = band >= first && band <= last ? heard : cut;
      pixels[(bands - 1 - band) * width + x] = table[Math.min(FULL_SCALE, level)] as number;
    }
  }
}

/** The bands that the clip's cuts leave, by their middles. */
function heardBands(
  { bands, minHz, maxHz }: SpectrumLevels,
  lowCutHz: number,
  highCutHz: number,
): { first: number; last: number } {
  const bandAt = (hz: number) => hzToBand(hz, bands, minHz, maxHz) - 0.5;
  return {
    first: lowCutHz > LOW_CUT_OFF ? bandAt(lowCutHz) : 0,
    last: highCutHz < HIGH_CUT_OFF ? bandAt(highCutHz) : bands,
  };
}

/** The first and the last column that cover a stretch of source time, which may run backwards. */
export function spectrumColumns(
  { levels, bands, colsPerSec }: SpectrumLevels,
  oneSec: number,
  otherSec: number,
): { first: number; last: number } | null {
  const count = Math.floor(levels.length / bands);
  const first = Math.max(0, Math.round(Math.min(oneSec, otherSec) * colsPerSec));
  const last = Math.round(Math.max(oneSec, otherSec) * colsPerSec);
  return last < 0 || first >= count ? null : { first, last: Math.max(first, Math.min(count - 1, last)) };
}

function hzToBand(hz: number, bands: number, minHz: number, maxHz: number): number {
  return (Math.log(hz / minHz) / Math.log(maxHz / minHz)) * bands;
}

/** How many levels a volume adds; silence takes all of them away. */
export function gainToLevels(gain: number, floorDb: number): number {
  return gain > 0 ? ((20 * Math.log10(gain)) / -floorDb) * FULL_SCALE : -FULL_SCALE - 1;
}

function readLoudest(
  { levels, bands }: SpectrumLevels,
  { first, last }: { first: number; last: number },
  loudest: Uint8Array,
): void {
  const step = Math.max(1, Math.ceil((last - first + 1) / MAX_COLS_PER_PX));
  loudest.set(levels.subarray(first * bands, (first + 1) * bands));
  for (let column = first + step; column <= last; column += step) {
    const start = column * bands;
    for (let band = 0; band < bands; band += 1) {
      const level = levels[start + band] as number;
      if (level > (loudest[band] as number)) loudest[band] = level;
    }
  }
}
