/*
 * Paints the sound of an audio row's tiles in two layers. The loop only sorts: a clip goes to the
 * list of spectra or into one waveform path shared by the run. Both are painted after it,
 * waveforms first.
 */
import { spectrumShown } from '../../../state/appSettingsStore';
import { spectrumFor } from '../../../state/spectra';
import { waveformFor } from '../../../state/waveforms';
import { audioLineBox } from '../hits/soundLines';
import { TimelineLayout } from '../layout';
import type { Picture } from './picture';
import { drawSpectra, type SpectrumTile } from './spectrum';
import type { TileRun } from './tileRun';
import { levelGradient, traceWaveform } from './waveform';

const WAVE_ALPHA = 0.75;
const SPECTRUM_ALPHA = 0.95;

/** The sound of the clips as the user chose to see it; a file without a spectrum shows its waveform. */
export function drawSounds(picture: Picture, run: TileRun): void {
  const { ctx, index, viewport, theme, width: visibleRight } = picture;
  const { row, tiles } = run;
  const box = row.track.kind === 'audio' ? audioLineBox(row.top, row.height) : null;
  if (!box) return;
  const visibleLeft = TimelineLayout.headerWidth;
  const isSpectrum = spectrumShown();
  const spectra: SpectrumTile[] = [];
  const waves = new Path2D();
  for (const tile of tiles) {
    const { clip, x, width } = tile;
    const asset = index.asset(clip.assetId);
    if (!asset?.hasAudio) continue;
    // Without a spectrum the tile falls through to its waveform; with neither at hand it stays
    // bare.
    const spec = isSpectrum ? spectrumFor(asset.path) : null;
    if (spec) {
      spectra.push({ tile, spec });
      continue;
    }
    const wave = waveformFor(asset.path);
    if (wave) traceWaveform(waves, clip, wave, { x, width, ...box, visibleLeft, visibleRight }, viewport);
  }
  // Read once, so that each layer scales the caller's alpha and not the other's: from 0.5 the
  // waves get 0.375 and the spectra 0.475.
  const { globalAlpha } = ctx;
  ctx.globalAlpha = globalAlpha * WAVE_ALPHA;
  // One gradient fits all the waves, as they share the row's box.
  ctx.fillStyle = levelGradient(ctx, box.top, box.top + box.height, theme.waveBands);
  ctx.fill(waves);
  ctx.globalAlpha = globalAlpha * SPECTRUM_ALPHA;
  drawSpectra(picture, run, spectra, box);
}
