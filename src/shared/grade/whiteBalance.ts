/*
 * Works out the white balance that would turn one picked colour grey. The colour first goes
 * through the camera conversion and the grade's saturation matrix, so the sums start from what
 * those leave. A colour that gives no usable reading comes back as a reason in words; otherwise
 * warmth is solved first and tint from its result, and both are held to the grade's limits.
 */
import { clampTo } from '../amounts';
import { type ColorGrade, GRADE_LIMITS } from '../types/grade';
import { cameraToRec709 } from './cameraLog';
import { gradeStages, TINT, WARM } from './gradeMath';
import { applyMatrix, clampColor, type Rgb } from './rgb';

export type WhiteBalancePick =
  | {
      readonly ok: true;
      readonly temperature: number;
      readonly tint: number;
      /** The light was too coloured to be made fully neutral. */
      readonly clamped: boolean;
    }
  | { readonly ok: false; readonly why: string };

/** The warmth and tint that make a colour grey that was picked from the picture as shot. */
export function solveWhiteBalance(grade: ColorGrade, picked: Readonly<Rgb>): WhiteBalancePick {
  const color = cameraToRec709(grade.camera, picked);
  clampColor(color);
  const { saturation } = gradeStages(grade);
  if (saturation) {
    applyMatrix(saturation, color);
    clampColor(color);
  }
  // Must come before the divisions: it turns away black, whose sums would be 0.
  const why = refusal(color);
  if (why) return { ok: false, why };

  const [red, green, blue] = color;
  // Solves red * (1 + w) = blue * (1 - w). Red 0.6 and blue 0.4 give -0.2, and both become 0.48.
  const warmth = (blue - red) / (blue + red);
  const warmed = red * (1 + warmth);
  // Solves green * (1 - m) = warmed * (1 + m / 2), so it needs the warmed red.
  const magenta = (green - warmed) / (green + warmed / 2);
  const temperature = (warmth / WARM) * 100;
  const tint = (magenta / TINT) * 100;
  const pick = {
    temperature: clampTo(GRADE_LIMITS.temperature, temperature),
    tint: clampTo(GRADE_LIMITS.tint, tint),
  };
  // Differences up to half a unit do not count as clamped.
  const isFar = Math.abs(pick.temperature - temperature) > 0.5 || Math.abs(pick.tint - tint) > 0.5;
  return { ok: true, ...pick, clamped: isFar };
}

function refusal(color: Readonly<Rgb>): string | null {
  const brightest = Math.max(...color);
  const darkest = Math.min(...color);
  if (brightest < 0.04) {
    return 'that spot is too dark to read its colour. Pick something white or light grey.';
  }
  if (darkest > 0.985) {
    return (
      'that spot is blown out (pure white), so it has no colour to read. Pick a grey or an off-white that is not ' +
      'clipped.'
    );
  }
  if (darkest < 0.002) {
    return 'one colour is missing from that spot, so it cannot be made grey. Pick something white or grey.';
  }
  // The spread relative to the brightest channel: 0.5 and 0.19 give 0.62 and are refused.
  if ((brightest - darkest) / brightest > 0.6) {
    return 'that spot is strongly coloured. Pick something that should be white or grey.';
  }
  return null;
}
