/*
 * Draws grey copies of the audio clips that start within the first END_WRAP_SEC seconds, placed
 * behind the end of the timeline. drawEndWrap works out the band between the two ends, keeps the
 * drawing inside it and hands each clip to drawCopy, which shifts the clip by the length of the
 * timeline and paints its tile, waveform and name. The band travels along so that a copy knows
 * which part of it is on screen.
 */
import { END_WRAP_SEC } from '#shared/compose/endWrap';
import type { Clip } from '#shared/types/project';
import { waveformFor } from '../../../state/waveforms';
import { type TileRow, tileOf, visibleRows } from '../clipRows';
import { audioLineBox } from '../hits/soundLines';
import { TimelineLayout } from '../layout';
import { nameFitter } from './fittedName';
import { lineX, type Picture } from './picture';
import { roundRect } from './shapes';
import { drawWaveform } from './waveform';

/** Levels of sound that is only heard again. */
const GREY_BANDS = ['#4d535c', '#6c727c', '#8d939d'];
const MIN_NAMED_PX = 28;
const MIN_NAME_PX = 8;

interface Band {
  readonly left: number;
  readonly right: number;
  readonly endSec: number;
}

/** In End Wrap the first seconds of sound play again after the end: they stand there as grey copies. */
export function drawEndWrap(picture: Picture): void {
  const { ctx, width, height, store, viewport, theme } = picture;
  const endSec = store.timelineDurationSec();
  if (store.view.wrapMode !== 'end' || endSec <= 0) return;
  const { headerWidth } = TimelineLayout;
  const ends = [endSec, endSec + END_WRAP_SEC].map((sec) => lineX(picture, sec));
  const [left = 0, right = 0] = ends;
  // With the end at x 700, the end of the wrap at 1100 and a surface 900 wide, the band runs from
  // 700 to 900. Scrolled out on either side, its right comes to lie at or before its left and
  // nothing is drawn.
  const band = { left: Math.max(headerWidth, left), right: Math.min(width, right), endSec };
  if (band.right <= band.left) return;

  ctx.save();
  ctx.beginPath();
  ctx.rect(band.left, 0, band.right - band.left, height);
  ctx.clip();
  ctx.fillStyle = 'rgba(255, 255, 255, 0.025)';
  ctx.fillRect(band.left, 0, band.right - band.left, height);
  for (const row of visibleRows(store.project.tracks, viewport, height)) {
    if (row.track.kind !== 'audio') continue;
    for (const { clip, startSec } of picture.index.clipsBetween(row.track.id, 0, END_WRAP_SEC)) {
      // A clip that starts right at END_WRAP_SEC would give a copy without any width.
      if (startSec < END_WRAP_SEC) drawCopy(picture, row, clip, band);
    }
  }
  // This also takes back the globalAlpha that drawCopy leaves lowered, which would make the two
  // lines below fainter.
  ctx.restore();

  ctx.strokeStyle = theme.textFaint;
  ctx.lineWidth = 1;
  ctx.setLineDash([4, 4]);
  ctx.beginPath();
  for (const x of ends) {
    // One end can be out of view while the band is not, so each line is tested for itself.
    if (x < headerWidth || x > width) continue;
    ctx.moveTo(x + 0.5, 0);
    ctx.lineTo(x + 0.5, height);
  }
  ctx.stroke();
}

function drawCopy(picture: Picture, row: TileRow, clip: Clip, band: Band): void {
  const { ctx, index, viewport, theme } = picture;
  // Only the start moves, and only in a new object: a clip at 1.5 s on a 60 s timeline is copied
  // to 61.5 s, and the project's own clip stays as it is.
  const copy = { ...clip, timelineStartSec: clip.timelineStartSec + band.endSec };
  // The copy stops where the wrap stops. If the wrap were 5 s long, a clip ending at 8 s on a 60 s
  // timeline would have a copy that ends at 65 s, not 68 s.
  const copyEndSec = Math.min(index.endSec(clip), END_WRAP_SEC) + band.endSec;
  const { x, width, top, height } = tileOf(copy, row, viewport, copyEndSec);
  const alpha = row.track.muted || clip.muted ? 0.35 : 0.7;
  ctx.globalAlpha = alpha;
  ctx.beginPath();
  roundRect(ctx, x + 0.5, top + 0.5, width - 1, height - 1, 4);
  ctx.fillStyle = 'rgba(255, 255, 255, 0.04)';
  ctx.fill();
  ctx.strokeStyle = theme.textFaint;
  ctx.lineWidth = 1;
  ctx.setLineDash([3, 3]);
  ctx.stroke();
  ctx.setLineDash([]);

  const asset = index.asset(clip.assetId);
  const box = audioLineBox(top, height);
  const wave = asset?.hasAudio && box ? waveformFor(asset.path) : null;
  if (wave && box) {
    ctx.globalAlpha = alpha * 0.7;
    const place = { x, width, ...box, visibleLeft: band.left, visibleRight: band.right };
    drawWaveform(ctx, copy, wave, place, viewport, GREY_BANDS);
    ctx.globalAlpha = alpha;
  }
  if (!asset || width <= MIN_NAMED_PX) return;
  // While the start of the copy is scrolled out of the band, the name stays at the band's left
  // edge.
  const nameLeft = Math.max(x, band.left) + 7;
  ctx.font = `600 11px ${theme.fontUi}`;
  ctx.textBaseline = 'top';
  ctx.fillStyle = theme.textFaint;
  // With just the tail of a copy in view the room would shrink to nothing or below.
  const roomPx = Math.max(MIN_NAME_PX, x + width - nameLeft - 6);
  ctx.fillText(nameFitter(ctx)(asset.name, roomPx), nameLeft, top + 9);
}
