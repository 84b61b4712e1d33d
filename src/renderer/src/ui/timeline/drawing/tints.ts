/*
 * Draws the tint row: its header, a ribbon of reference colours seen through the tint, and a band
 * for each tint event. The row's place comes from the viewport, the tint from the project, and the
 * selected state from whether the tint panel is open. The ground goes first, then ribbon and bands
 * inside a clip that guards the header, and last the outline, which spans the header too and so
 * waits until the clip is lifted.
 */
import { rgbOf } from '#shared/colors';
import { type Rgb, rgbToHex } from '#shared/grade/rgb';
import { isNeutralLook } from '#shared/tint/activeTint';
import { applyTint, isIdentityTint, tintMatrix } from '#shared/tint/tintMath';
import { easeTint, tintLookAt } from '#shared/tint/tintTimeline';
import type { TintEvent, TintTrack } from '#shared/types/tint';
import { tintPanelOpen } from '../../../state/panelRouting';
import { bandSpan } from '../hits/timedBands';
import { TimelineLayout, timeToX, tintRowTop, xToTime } from '../layout';
import type { Picture } from './picture';
import { recessShade, roundRect, rowSeparator, vGradient } from './shapes';

const { headerWidth } = TimelineLayout;
/** The ribbon is worked out once for so many pixels. */
const STEP_PX = 3;
/** What the tint is shown on: warm skin, a blue and a grey. */
const REFERENCE = ['#d9a27c', '#5a8fd0', '#8c8c8c'].map(
  (color) => rgbOf(color).map((value) => value / 255) as Rgb,
);
/**
 * Strength of the ribbon: faint when nothing is tinted, so that the plain reference colours are
 * not taken for a tint.
 */
const ALPHA = { off: 0.3, neutral: 0.18, tinted: 0.95 };

interface Strip {
  readonly top: number;
  readonly height: number;
}

/** The strip under the captions, while the edit has a tint track. */
export function drawTintRow(picture: Picture): void {
  const { ctx, width, store, viewport } = picture;
  const { tint } = store.project;
  const height = viewport.tintRow ?? 0;
  // A viewport without a tint row counts as height 0.
  if (!tint || height === 0) return;
  const strip = { top: tintRowTop(viewport), height };
  const isSelected = tintPanelOpen(store);
  drawGround(picture, strip, tint, isSelected);

  ctx.save();
  ctx.beginPath();
  ctx.rect(headerWidth, strip.top, width - headerWidth, height);
  ctx.clip();
  // Leaves 4 px free above and 5 below, so a strip of 40 has 31 for ribbon and bands.
  const inner = { top: strip.top + 4, height: height - 9 };
  drawRibbon(picture, inner, tint);
  const { picked } = store.view;
  const pickedId = picked?.kind === 'tintEvent' ? picked.eventId : null;
  for (const event of tint.events) drawBand(picture, inner, event, event.id === pickedId);
  ctx.restore();
  if (isSelected) drawOutline(picture, strip);
}

function drawGround(
  { ctx, width, theme }: Picture,
  { top, height }: Strip,
  { enabled }: TintTrack,
  isSelected: boolean,
): void {
  ctx.fillStyle = isSelected
    ? vGradient(ctx, top, height, theme.tileLitTop, theme.tileLitBottom)
    : vGradient(ctx, top, height, theme.housingTop, theme.housingBottom);
  // Stops a pixel short of the well, which starts at `headerWidth`.
  ctx.fillRect(0, top, headerWidth - 1, height);
  ctx.fillStyle = vGradient(ctx, top, height, theme.wellTop, theme.wellBottom);
  ctx.fillRect(headerWidth, top, width - headerWidth, height);
  recessShade(ctx, headerWidth, top, width - headerWidth, 6);
  rowSeparator(ctx, 0, top + height - 2, width, theme.lip);

  const middle = top + height / 2;
  ctx.fillStyle = theme.tintTrack;
  ctx.fillRect(10, middle - 6, 3, 12);
  ctx.font = `700 11px ${theme.fontUi}`;
  ctx.textBaseline = 'middle';
  // Being selected outranks being switched off.
  ctx.fillStyle = isSelected ? theme.text : enabled ? theme.textMid : theme.textFaint;
  ctx.fillText('Tint', 20, middle);
}

/** How three colours look through the tint, along time. */
function drawRibbon({ ctx, width, viewport }: Picture, { top, height }: Strip, track: TintTrack): void {
  // The base and every event must be neutral; one tinted event makes the whole track count as
  // tinted.
  const isNeutral = [track.base, ...track.events.map(({ look }) => look)].every(isNeutralLook);
  // Rounded up to leave no gap at the bottom; the last stripe takes what remains. A height of 31
  // gives 11, 11 and 9.
  const stripeHeight = Math.ceil(height / REFERENCE.length);
  for (let x = headerWidth; x < width; x += STEP_PX) {
    // Sampled at the middle of the 3 px step, which stands for all its pixels.
    const matrix = tintMatrix(tintLookAt(track, xToTime(x + STEP_PX / 2, viewport)));
    // Even on a tinted track, stretches where the tint changes nothing are drawn faint.
    const shown = isNeutral || isIdentityTint(matrix) ? ALPHA.neutral : ALPHA.tinted;
    ctx.globalAlpha = track.enabled ? shown : ALPHA.off;
    for (const [at, color] of REFERENCE.entries()) {
      ctx.fillStyle = rgbToHex(applyTint(matrix, color));
      const stripeTop = at * stripeHeight;
      ctx.fillRect(x, top + stripeTop, STEP_PX, Math.min(stripeHeight, height - stripeTop));
    }
  }
  // The bands that follow set no alpha before their first fill.
  ctx.globalAlpha = 1;
}

/** Draws an event, with a line that rises as the look changes. */
function drawBand(
  { ctx, width, viewport, theme }: Picture,
  { top, height }: Strip,
  event: TintEvent,
  isPicked: boolean,
): void {
  const { x0, x1 } = bandSpan(event, (sec) => timeToX(sec, viewport));
  // Bands wholly under the header or past the right edge are skipped; the clip cuts those partly
  // in view.
  if (x1 < headerWidth || x0 > width) return;
  ctx.fillStyle = 'rgba(0, 0, 0, 0.35)';
  ctx.fillRect(x0, top, x1 - x0, height);
  if (isPicked) {
    ctx.fillStyle = theme.accentSoft;
    ctx.fillRect(x0, top, x1 - x0, height);
  }

  // About one piece for every 4 px, but at least two: a band of 10 px gets three.
  const steps = Math.max(2, Math.ceil((x1 - x0) / 4));
  const bottom = top + height - 3;
  ctx.beginPath();
  for (let step = 0; step <= steps; step++) {
    const progress = step / steps;
    // Canvas takes the first `lineTo` of an empty path as its start. The line runs from 3 px above
    // the bottom at ease 0 to 3 px below the top at ease 1.
    ctx.lineTo(x0 + (x1 - x0) * progress, bottom - (height - 6) * easeTint(event.ease, progress));
  }
  ctx.lineWidth = 1.5;
  ctx.strokeStyle = isPicked ? theme.accent : theme.text;
  ctx.globalAlpha = isPicked ? 1 : 0.75;
  ctx.stroke();

  const left = Math.round(x0);
  ctx.lineWidth = 1;
  ctx.strokeStyle = isPicked ? theme.accent : theme.textMid;
  ctx.globalAlpha = isPicked ? 1 : 0.6;
  // Rounded edges plus half a pixel keep the frame sharp: from 100.4 to 140.2 it covers the
  // columns 100 to 139. The width never drops below 1, however short the event.
  ctx.strokeRect(left + 0.5, top + 0.5, Math.max(1, Math.round(x1) - left - 1), height - 1);
  // Otherwise the next band's fill would be fainter.
  ctx.globalAlpha = 1;
}

function drawOutline({ ctx, width, theme }: Picture, { top, height }: Strip): void {
  ctx.strokeStyle = theme.accent;
  ctx.lineWidth = 1.5;
  ctx.shadowColor = theme.accentGlow;
  ctx.shadowBlur = 6;
  ctx.beginPath();
  roundRect(ctx, 1.75, top + 1.75, width - 3.5, height - 3.5, 4);
  ctx.stroke();
  // No `restore` follows the outline, so the glow is switched off by hand.
  ctx.shadowBlur = 0;
}
