import type { WaveformPeaks } from '#shared/types/media';
import { type Clip, MAX_VOLUME } from '#shared/types/project';
import { type TimelineViewport, timeToX } from '../layout';
import { soundValues, sourceTimes } from './clipCurves';
import { highestPeak, peakLevels } from './peaks';
import type { Surface2D } from './shapes';

/** Where the sound of a clip is drawn. */
export interface SoundPlace {
  readonly x: number;
  readonly width: number;
  readonly top: number;
  readonly height: number;
  /** The part of the surface on which the clip may be drawn. */
  readonly visibleLeft: number;
  readonly visibleRight: number;
}

const MIN_HEIGHT = 4;
const MIN_WIDTH = 2;
/** Silence is a thin line along the bottom. */
const MIN_BAR = 0.5;

export function drawWaveform(
  ctx: Surface2D,
  clip: Clip,
  wave: WaveformPeaks,
  place: SoundPlace,
  vp: TimelineViewport,
  bands: readonly string[],
): void {
  const path = new Path2D();
  traceWaveform(path, clip, wave, place, vp);
  ctx.fillStyle = levelGradient(ctx, place.top, place.top + place.height, bands);
  ctx.fill(path);
}

/** Adds the clip's bars, a pixel wide each, to the path: as loud as the clip plays, not as its file is. */
export function traceWaveform(
  path: Path2D,
  clip: Clip,
  wave: WaveformPeaks,
  { x, width, top, height, visibleLeft, visibleRight }: SoundPlace,
  vp: TimelineViewport,
): void {
  if (height < MIN_HEIGHT || width < MIN_WIDTH) return;
  const right = Math.min(x + width, visibleRight);
  const bottom = top + height;
  const levels = peakLevels(wave);
  const sourceAt = sourceTimes(clip);
  const volumeAt = soundValues(clip, 'volume');
  const secPerPx = 1 / vp.pixelsPerSecond;
  const startX = timeToX(clip.timelineStartSec, vp);
  const peakIndexAt = (px: number) => Math.floor(sourceAt((px - startX) * secPerPx) * wave.peaksPerSec);

  let barLeft = x + Math.max(0, Math.floor(visibleLeft - x));
  if (barLeft >= right) return;
  path.moveTo(barLeft, bottom);
  for (let first = peakIndexAt(barLeft); barLeft < right; barLeft += 1) {
    const last = peakIndexAt(barLeft + 1);
    const gain = Math.min(MAX_VOLUME, Math.max(0, volumeAt((barLeft - startX) * secPerPx)));
    const level = Math.min(1, highestPeak(levels, first, last) * gain);
    const barTop = bottom - Math.max(MIN_BAR, level * height);
    path.lineTo(barLeft, barTop);
    path.lineTo(Math.min(barLeft + 1, right), barTop);
    first = last;
  }
  // Left open, as filling needs no more: closing measures the whole path each time.
  path.lineTo(right, bottom);
}

/** From quiet at the bottom to loud at the top. */
export function levelGradient(
  ctx: Surface2D,
  top: number,
  bottom: number,
  bands: readonly string[],
): CanvasGradient | string {
  if (bands.length < 2) return bands[0] ?? 'white';
  const gradient = ctx.createLinearGradient(0, bottom, 0, top);
  for (const [at, band] of bands.entries()) gradient.addColorStop(at / (bands.length - 1), band);
  return gradient;
}
