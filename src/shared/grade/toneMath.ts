/*
 * Bends the channels of a colour by four tone amounts and changes its strength by vibrance. The
 * tone amounts become heights at fixed knots, and a spline through them gives one curve for all
 * three channels. Both changes write into the colour they are given.
 */
import { clamp01 } from '../easing';
import type { ColorGrade } from '../types/grade';
import { type Curve, splineFunction } from './curveMath';
import { type ColorChange, lumaOf } from './rgb';

type Tone = Pick<ColorGrade, 'highlights' | 'shadows' | 'whites' | 'blacks'>;

const KNOTS = [0, 0.1, 0.3, 0.7, 0.9, 1];

/** How high the tone curve lies at each knot. */
function knotHeights({ highlights, shadows, whites, blacks }: Tone): number[] {
  // The ends move one way only: blacks at 100 lift the first two knots to 0.15 and 0.16, while at
  // -100 the first stays at 0 and the second falls to 0.04.
  const heights = [
    (Math.max(0, blacks) / 100) * 0.15,
    0.1 + (blacks / 100) * 0.06,
    0.3 + (shadows / 100) * 0.12,
    0.7 + (highlights / 100) * 0.12,
    0.9 + (whites / 100) * 0.06,
    1 - (Math.max(0, -whites) / 100) * 0.15,
  ];
  // No height may lie below the one before, or the spline would fall: shadows at -200 alone would
  // give 0.06, which is raised to 0.1.
  let highest = 0;
  return heights.map((height) => {
    highest = Math.max(highest, height);
    return clamp01(highest);
  });
}

export function toneFunction(tone: Tone): Curve {
  const heights = knotHeights(tone);
  return splineFunction(KNOTS.map((x, at) => ({ x, y: heights[at] as number })));
}

function hasTone({ highlights, shadows, whites, blacks }: Tone): boolean {
  return Math.abs(highlights) + Math.abs(shadows) + Math.abs(whites) + Math.abs(blacks) > 1e-9;
}

/** Null while the tone amounts are at rest. */
export function applyToneFn(tone: Tone): ColorChange | null {
  if (!hasTone(tone)) return null;
  const curve = toneFunction(tone);
  return (color) => {
    color[0] = curve(color[0]);
    color[1] = curve(color[1]);
    color[2] = curve(color[2]);
  };
}

/** Dull colours move most, greys not at all. */
export function applyVibrance(vibrance: number, color: Parameters<ColorChange>[0]): void {
  if (Math.abs(vibrance) < 1e-9) return;
  const spread = Math.max(color[0], color[1], color[2]) - Math.min(color[0], color[1], color[2]);
  // With vibrance 50, a spread of 0.2 gives 1.4, and a spread of 1 leaves the strength at 1.
  const strength = 1 + (vibrance / 100) * (1 - spread);
  const luma = lumaOf(color);
  color[0] = clamp01(luma + (color[0] - luma) * strength);
  color[1] = clamp01(luma + (color[1] - luma) * strength);
  color[2] = clamp01(luma + (color[2] - luma) * strength);
}
