/*
 * Paints an animated light on a target box: a ring, a glow or a sweep. First the clip's own time
 * is turned into a look, plain data with the bounds that it can reach; the painting itself comes
 * later, from that look alone. One function checks whether there is anything to see, saves the
 * surface's state and hands over to the painter for the look. The painters change colours, shadows
 * and blending as they like, because the state is restored after them. Opacity, strength and the
 * light's own fading are multiplied into one alpha.
 */
import { rgbOf } from '#shared/colors';
import { ownTimeOf } from '#shared/compose/ownTime';
import type { PictureAt } from '#shared/compose/pictureLayers';
import type { PlacedRect } from '#shared/compose/placeSource';
import { grownBox, screenBox } from '#shared/compose/screenBox';
import { clamp01 } from '#shared/easing';
import { type LightAt, lightAt } from '#shared/highlight/highlightMotion';
import { type Outline, outline, pointAt, stretchOf } from '#shared/highlight/outline';
import { defaultHighlight, type HighlightDoc } from '#shared/types/highlight';
import type { Drawing, KindDrawing } from './drawing';
import type { Surface } from './surface';

/** A highlight at one moment. */
interface HighlightFrame {
  readonly doc: HighlightDoc;
  /** The target's box in canvas pixels. */
  readonly rect: PlacedRect;
  readonly opacity: number;
  /**
   * Null when there is no light at this moment; then nothing is painted.
   */
  readonly light: LightAt | null;
}

type Light<Look> = Extract<LightAt, { look: Look }>;

/** The length of the comet's tail, as a share of a lap. */
const TAIL = 0.22;
/**
 * More steps make a smoother tail and cost one stroke each; with 26, a step covers about 0.0085 of
 * a lap.
 */
const TAIL_STEPS = 26;
const SWEEP_ANGLE = (20 * Math.PI) / 180;
const CLEAR = 'rgba(255,255,255,0)';

export const HIGHLIGHT_DRAWING: KindDrawing<HighlightDoc> = {
  drawingOf: highlightDrawing,
  drawEntry(surface) {
    const doc = { ...defaultHighlight(), boxW: 160, boxH: 160, thickness: 8 };
    // The sample's box spans 48 to 208 on both axes, and its light is shown 1.2 s into a length of
    // 10 s.
    const rect = { width: 160, height: 160, centerX: 128, centerY: 128 };
    drawHighlight(surface, { doc, rect, opacity: 1, light: lightAt(doc, 1.2, 10) }, 1);
  },
};

function highlightDrawing({ clip, opacity, ...at }: PictureAt, doc: HighlightDoc, sec: number): Drawing {
  const rect = clip.events.length === 0 ? onWholePixels(at.rect) : at.rect;
  const { startSec, durSec } = ownTimeOf(clip);
  // `sec` and the clip's start are on one clock; the light wants the seconds since its own
  // beginning.
  const light = lightAt(doc, sec - startSec, durSec);
  const look = { doc, rect, opacity, light };
  return {
    look,
    bounds: grownBox(screenBox(rect), reachPx(doc.thickness)),
    file: null,
    draw: (surface, pxScale) => drawHighlight(surface, look, pxScale),
  };
}

/** Hands put lights anywhere. On whole pixels equal lights make equal pictures, which an export draws only once. */
function onWholePixels({ centerX, centerY, ...size }: PlacedRect): PlacedRect {
  return { centerX: Math.round(centerX), centerY: Math.round(centerY), ...size };
}

/** How far past its target a light of this thickness can shine, in canvas pixels. */
function reachPx(thickness: number): number {
  // Has to cover whatever the painters below do. The widest is the glow at full pulse: a blur of 4
  // thicknesses and half of a line of 1.8 make 4.9. A thickness of 8 gives 64 pixels.
  return Math.ceil(5 * thickness + 24);
}

/** On a surface laid out in canvas pixels; `pxScale` is device pixels for each, in which shadows are measured. */
function drawHighlight(ctx: Surface, frame: HighlightFrame, pxScale: number): void {
  const { doc, rect, opacity, light } = frame;
  // Strength is a percentage: 50 at an opacity of 0.8 gives an alpha of 0.4.
  const alpha = clamp01(opacity) * clamp01(doc.strength / 100);
  // Leaves before `save`, so that each `save` has its `restore`.
  if (!light || alpha === 0 || rect.width < 1 || rect.height < 1) return;
  ctx.save();
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  if (light.look === 'glow') drawGlow(ctx, frame, light, alpha, pxScale);
  else if (light.look === 'sweep') drawSweep(ctx, frame, light, alpha, pxScale);
  else drawRing(ctx, frame, light, alpha, pxScale);
  ctx.restore();
}

/** A ring that draws itself and is then circled by a head with a comet's tail. */
function drawRing(
  ctx: Surface,
  frame: HighlightFrame,
  { head, leave, reveal }: Light<'ring'>,
  fullAlpha: number,
  pxScale: number,
): void {
  const { color, thickness } = frame.doc;
  const alpha = fullAlpha * leave;
  if (alpha <= 0.001) return;
  const points = targetOutline(frame);

  ctx.globalAlpha = 0.6 * alpha;
  ctx.strokeStyle = color;
  ctx.lineWidth = thickness;
  setGlow(ctx, color, 1.6 * thickness * pxScale);
  // A full ring is closed, so its ends meet in a join. Until then a stretch from the start is
  // drawn, kept from having no length at all.
  if (reveal >= 1) trace(ctx, points, true);
  else trace(ctx, stretchOf(points, 0, Math.max(0.0001, reveal)), false);
  ctx.stroke();

  // The shadow goes off before the tail, or each of its strokes would add a halo of its own to the
  // sum.
  setGlow(ctx, color, 0);
  ctx.globalCompositeOperation = 'lighter';
  // Where round ends lie over each other, they would add up to a string of beads.
  ctx.lineCap = 'butt';
  for (let step = 0; step < TAIL_STEPS; step += 1) {
    // The tail runs from its faint end to the head. With the head at 0.5, the first step covers
    // 0.28 to about 0.288 and the last one ends at 0.5.
    const from = head - TAIL * (1 - step / TAIL_STEPS);
    const to = head - TAIL * (1 - (step + 1) / TAIL_STEPS);
    // While the ring still draws itself, the tail must not reach back past the start, onto a part
    // that is not there yet. Later a `from` below 0 is passed on as it is.
    if (reveal < 1 && to <= 0) continue;
    const weight = (step + 1) / TAIL_STEPS;
    // Squared, so the tail fades fast: halfway along, a weight of 0.5 leaves a quarter of the
    // alpha.
    ctx.globalAlpha = alpha * weight ** 2;
    ctx.strokeStyle = towardWhite(color, 0.35 + 0.6 * weight);
    ctx.lineWidth = thickness * (0.5 + 0.9 * weight);
    trace(ctx, stretchOf(points, reveal < 1 ? Math.max(0, from) : from, to), false);
    ctx.stroke();
  }

  // The head is painted last, still in 'lighter', so it adds to the end of the tail.
  const { x, y } = pointAt(points, head);
  const radius = 2.6 * thickness;
  const glint = ctx.createRadialGradient(x, y, 0, x, y, radius);
  glint.addColorStop(0, 'rgba(255,255,255,1)');
  glint.addColorStop(0.35, towardWhite(color, 0.5));
  glint.addColorStop(1, CLEAR);
  ctx.globalAlpha = alpha;
  ctx.fillStyle = glint;
  ctx.beginPath();
  ctx.arc(x, y, radius, 0, 2 * Math.PI);
  ctx.fill();
}

/** A pulsing halo that grows into place. */
function drawGlow(
  ctx: Surface,
  frame: HighlightFrame,
  { appear, appearRaw, leave, pulse }: Light<'glow'>,
  fullAlpha: number,
  pxScale: number,
): void {
  const { color, thickness } = frame.doc;
  const alpha = fullAlpha * appear * leave;
  if (alpha <= 0.001) return;
  const left = appearRaw - 1;
  // Goes a little too far and then settles: `appearRaw` 0 gives 0, 0.5 gives 1.05 and 1 gives 1.
  // The outline's scale is then 0.85, 1.0075 and 1.
  const overshooting = 1 + 2.4 * left ** 3 + 1.4 * left ** 2;
  trace(ctx, targetOutline(frame, 0.85 + 0.15 * overshooting), true);

  ctx.globalAlpha = alpha * (0.04 + 0.06 * pulse);
  // Filling and stroking keep the current path, so this and both strokes use the outline traced
  // once above. The fill comes before the first `setGlow` and has no halo.
  ctx.fillStyle = color;
  ctx.fill();

  ctx.globalAlpha = alpha * (0.12 + 0.12 * pulse);
  ctx.strokeStyle = color;
  ctx.lineWidth = 1.8 * thickness;
  setGlow(ctx, color, thickness * (2.5 + 1.5 * pulse) * pxScale);
  ctx.stroke();

  ctx.globalAlpha = alpha * (0.55 + 0.45 * pulse);
  ctx.strokeStyle = towardWhite(color, 0.25 * pulse);
  ctx.lineWidth = Math.max(2, 0.4 * thickness);
  setGlow(ctx, color, thickness * (1.2 + 1.2 * pulse) * pxScale);
  ctx.stroke();
}

/** A faint outline that a bright band crosses now and then. */
function drawSweep(
  ctx: Surface,
  frame: HighlightFrame,
  { appear, band: position, leave }: Light<'sweep'>,
  fullAlpha: number,
  pxScale: number,
): void {
  const { doc, rect } = frame;
  const { color, thickness } = doc;
  const alpha = fullAlpha * leave;
  if (alpha <= 0.001) return;
  trace(ctx, targetOutline(frame), true);

  ctx.globalAlpha = 0.4 * alpha * appear;
  ctx.strokeStyle = color;
  ctx.lineWidth = Math.max(2, 0.3 * thickness);
  setGlow(ctx, color, 0.8 * thickness * pxScale);
  ctx.stroke();

  // Between two crossings there is no band, and the faint outline is all.
  if (position === null) return;
  setGlow(ctx, color, 0);
  ctx.globalCompositeOperation = 'lighter';
  const [dirX, dirY] = [Math.cos(SWEEP_ANGLE), Math.sin(SWEEP_ANGLE)];
  const { width, height, centerX, centerY } = rect;
  const band = Math.max(2.5 * thickness, 0.12 * Math.min(width, height));
  // Half the box's extent along the sweep, and two bands more, so the bright band begins and ends
  // outside. A box of 160 x 160 with thickness 8 has a band of 20 and a travel of about 142.5;
  // position 0.5 is the centre.
  const travel = (dirX * width + dirY * height) / 2 + 2 * band;
  const along = travel * (2 * position - 1);
  // Fills the outline that is still the current path, so the band shows only within the target's
  // shape. `reach` is half the gradient's length.
  const paint = (reach: number, paintAlpha: number, paintColor: string) => {
    const [x, y] = [centerX + dirX * along, centerY + dirY * along];
    const [dx, dy] = [dirX * reach, dirY * reach];
    const gradient = ctx.createLinearGradient(x - dx, y - dy, x + dx, y + dy);
    gradient.addColorStop(0, CLEAR);
    gradient.addColorStop(0.5, paintColor);
    gradient.addColorStop(1, CLEAR);
    ctx.globalAlpha = paintAlpha;
    ctx.fillStyle = gradient;
    ctx.fill();
  };
  paint(3 * band, 0.35 * alpha, color);
  paint(band, 0.85 * alpha, towardWhite(color, 0.7));
}

function targetOutline({ doc, rect }: HighlightFrame, grow = 1): Outline {
  return outline(doc.shape, rect.centerX, rect.centerY, rect.width * grow, rect.height * grow);
}

function trace(ctx: Surface, points: Outline, isClosed: boolean): void {
  ctx.beginPath();
  // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
  for (const { x, y } of points) ctx.lineTo(x, y);
  if (isClosed) ctx.closePath();
}

function setGlow(ctx: Surface, color: string, blurPx: number): void {
  ctx.shadowColor = blurPx > 0 ? color : 'transparent';
  ctx.shadowBlur = blurPx;
}

function towardWhite(color: string, share: number): string {
  // Moves each channel by its share of the way to 255: with 0.5, 55 becomes 155.
  const channels = rgbOf(color).map((value) => Math.round(value + (255 - value) * clamp01(share)));
  return `rgb(${channels.join()})`;
}
