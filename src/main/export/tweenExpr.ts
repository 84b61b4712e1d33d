// Values that change over time, as FFmpeg expressions.

import type { LinePoint } from '#shared/lines/valueLine';
import type { SoundPoint } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import { type Step, stepExpr } from '../ffmpeg/stepExpr';

/** A scale or a position: it holds before the first point and after the last, and runs straight between them. */
export function tweenExpr(points: readonly LinePoint<number>[], timeVar = 't', offsetSec = 0): string {
  if (points.length < 2) return num(points[0]?.value ?? 0);
  return lineExpr(points, timeVar, offsetSec, (a, b) => {
    const spanSec = b.atSec - a.atSec;
    if (spanSec <= 0) return num(b.value);
    return `(${num(a.value)}+(${num(b.value - a.value)})*(${timeVar}-${num(a.atSec + offsetSec)})/${num(spanSec)})`;
  });
}

/** A volume over the seconds of its sound, which runs straight from point to point. */
export function volumeLineExpr(points: readonly SoundPoint[]): string {
  return lineExpr(points, 't', 0, (a, b) => {
    const spanSec = b.atSec - a.atSec;
    const rise = b.value - a.value;
    if (spanSec <= 1e-9 || Math.abs(rise) < 1e-9) return num(a.value);
    return `${num(a.value)}+(${num(rise)})*(t-(${num(a.atSec)}))/${num(spanSec)}`;
  });
}

function lineExpr(
  points: readonly LinePoint<number>[],
  timeVar: string,
  offsetSec: number,
  between: (a: LinePoint<number>, b: LinePoint<number>) => string,
): string {
  const steps = points.map((point, index): Step => {
    const before = points[index - 1];
    return {
      below: num(point.atSec + offsetSec),
      text: before ? between(before, point) : num(point.value),
    };
  });
  return stepExpr(timeVar, steps, num(points.at(-1)?.value ?? 1));
}
