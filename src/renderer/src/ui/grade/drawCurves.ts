/*
 * Draws the curve well: grid, the other channels' curves faintly, then the edited curve with its
 * points on top. Everything is placed through toPx(), the mapping that hit tests use too, so
 * points are drawn where the pointer finds them. It keeps no state; the caller passes what is hot
 * or being taken off.
 */
import { isNeutralCurve } from '#shared/grade/activeGrade';
import { curveFunction } from '#shared/grade/curveMath';
import { CURVE_CHANNELS, type CurveChannel, type CurvePoint, type GradeCurves } from '#shared/types/grade';
import { timelineTheme } from '../timeline/drawing/theme';
import { toPx, type WellSize } from './curvePoints';

const CHANNEL_COLOUR: Readonly<Record<CurveChannel, string>> = {
  master: 'rgb(214, 226, 222)',
  red: 'rgb(255, 92, 92)',
  green: 'rgb(79, 208, 106)',
  blue: 'rgb(92, 157, 255)',
};

export interface DrawnCurves {
  readonly curves: GradeCurves;
  /** The one that is edited. */
  readonly channel: CurveChannel;
  /** The point under the pointer or in the hand; -1 for none. */
  readonly hot: number;
  /** Whether the hot point would be gone if it were let go of now. */
  readonly isTakenOff: boolean;
}

export function drawCurves(
  ctx: CanvasRenderingContext2D,
  size: WellSize,
  { curves, channel, hot, isTakenOff }: DrawnCurves,
): void {
  drawGrid(ctx, size);
  for (const other of CURVE_CHANNELS) {
    // A neutral curve would just cover the grid's diagonal.
    if (other === channel || isNeutralCurve(curves[other])) continue;
    ctx.globalAlpha = 0.35;
    drawCurve(ctx, size, curves[other], CHANNEL_COLOUR[other], 1);
  }
  // The alpha stays set on the context, so it must go back to 1 for the edited curve, the points
  // and the next drawing.
  ctx.globalAlpha = 1;
  drawCurve(ctx, size, curves[channel], CHANNEL_COLOUR[channel], 2);
  for (const [at, point] of curves[channel].entries()) {
    const place = toPx(size, point);
    // The half pixel keeps the 1 px outline sharp: a point at 50.3 gets edges at 46.5 and 53.5,
    // each stroke filling one whole layout pixel.
    const left = Math.round(place.x) - 3.5;
    const top = Math.round(place.y) - 3.5;
    const { accent } = timelineTheme();
    // A point about to go is left hollow, in the accent colour.
    if (at === hot && isTakenOff) {
      ctx.strokeStyle = accent;
      ctx.lineWidth = 1.5;
    } else {
      ctx.fillStyle = at === hot ? accent : CHANNEL_COLOUR[channel];
      ctx.fillRect(left, top, 7, 7);
      ctx.strokeStyle = 'rgba(0, 0, 0, 0.6)';
      ctx.lineWidth = 1;
    }
    ctx.strokeRect(left, top, 7, 7);
  }
}

function drawGrid(ctx: CanvasRenderingContext2D, size: WellSize): void {
  const start = toPx(size, { x: 0, y: 1 });
  const end = toPx(size, { x: 1, y: 0 });
  ctx.fillStyle = 'rgba(255, 255, 255, 0.1)';
  // One share gives both an upright and a level line, at each quarter.
  for (const share of [0, 0.25, 0.5, 0.75, 1]) {
    const { x, y } = toPx(size, { x: share, y: share });
    ctx.fillRect(Math.floor(x), start.y, 1, end.y - start.y);
    ctx.fillRect(start.x, Math.floor(y), end.x - start.x, 1);
  }
  // The diagonal, where a value comes out as it went in.
  ctx.strokeStyle = 'rgba(255, 255, 255, 0.16)';
  ctx.beginPath();
  ctx.moveTo(start.x, end.y);
  ctx.lineTo(end.x, start.y);
  ctx.stroke();
}

function drawCurve(
  ctx: CanvasRenderingContext2D,
  size: WellSize,
  points: readonly CurvePoint[],
  color: string,
  lineWidth: number,
): void {
  const valueAt = curveFunction(points);
  // About one step for each layout pixel: a width of 200 gives 201 places, both ends included.
  const steps = Math.ceil(size.width);
  ctx.beginPath();
  for (let step = 0; step <= steps; step++) {
    const x = step / steps;
    const place = toPx(size, { x, y: valueAt(x) });
    // On a fresh path the first lineTo only sets the start.
    ctx.lineTo(place.x, place.y);
  }
  ctx.strokeStyle = color;
  ctx.lineWidth = lineWidth;
  ctx.lineJoin = 'round';
  ctx.stroke();
}
