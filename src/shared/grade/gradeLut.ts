// A whole grade as one function of colours, and as a table of it. The preview, frames that are copied and the export
// all take their colours from that table.

import { clamp01 } from '../easing';
import { type ColorGrade, GRADE_AMOUNTS } from '../types/grade';
import { isNeutralMatch } from './activeGrade';
import { lightToRec709, videoToLight } from './cameraLog';
import { type CubeLut, sampleCube } from './cubeLut';
import { curvesFunction } from './curveMath';
import { applyStages, gradeStages } from './gradeMath';
import { blendColor, type ColorChange, clampColor, hexToRgb01, type Rgb, rgbToHex } from './rgb';
import { protectSkin, skinMaskColour } from './skinMath';
import { applyToneFn, applyVibrance } from './toneMath';
import { wheelsFunction } from './wheelMath';

/** Entries along each side of a grade's table. */
export const GRADE_LUT_SIZE = 33;

/** The grade of one colour. The look's table is null while there is none to mix in. */
export function gradeColor(grade: ColorGrade, look: CubeLut | null, color: Readonly<Rgb>): Rgb {
  const light = color.map((value) => videoToLight(grade.camera, value)) as Rgb;
  gradeLight(grade, look, false)(light);
  return light;
}

/**
 * Red, green and blue of every entry, in the order of a .cube file. With `showsSkin` it is a table of the skin view:
 * skin as shot and everything else dark.
 */
export function bakeGradeLut(
  grade: ColorGrade,
  look: CubeLut | null,
  size = GRADE_LUT_SIZE,
  showsSkin = false,
): Float32Array {
  const change = gradeLight(grade, look, showsSkin);
  const steps = Array.from({ length: size }, (_, step) => videoToLight(grade.camera, step / (size - 1)));
  const table = new Float32Array(size ** 3 * 3);
  const color: Rgb = [0, 0, 0];
  let at = 0;
  for (const blue of steps) {
    for (const green of steps) {
      for (const red of steps) {
        color[0] = red;
        color[1] = green;
        color[2] = blue;
        change(color);
        table[at++] = color[0];
        table[at++] = color[1];
        table[at++] = color[2];
      }
    }
  }
  return table;
}

/** Names a table: grades with the same key share one. `lookState` says what is known of the look's file. */
export function gradeLutKey(grade: ColorGrade, lookState: string): string {
  const { camera, look, curves, wheels, match } = grade;
  return JSON.stringify([
    camera,
    ...GRADE_AMOUNTS.map((amount) => grade[amount]),
    look?.path ?? '',
    look?.intensity ?? 0,
    lookState,
    curves,
    wheels,
    match && [match.gain, match.lift],
  ]);
}

/** A colour such as a title's background, graded; any other text stays as it is. */
export function gradeHexFull(grade: ColorGrade, look: CubeLut | null, hex: string): string {
  return /^#?[0-9a-f]{6}$/i.test(hex.trim())
    ? rgbToHex(gradeColor(grade, look, hexToRgb01(hex.trim())))
    : hex;
}

/** Everything after the camera's curve, which acts on each channel alone and so is worked out once for each step. */
function gradeLight(grade: ColorGrade, look: CubeLut | null, showsSkin: boolean): ColorChange {
  const basic = gradeStages(grade);
  const changes = [
    applyToneFn(grade),
    (color: Rgb) => applyVibrance(grade.vibrance, color),
    wheelsFunction(grade.wheels),
    curvesFunction(grade.curves),
    lookFunction(grade, look),
    matchFunction(grade),
  ].filter((change) => change !== null);
  const before: Rgb = [0, 0, 0];
  return (color) => {
    lightToRec709(grade.camera, color);
    clampColor(color);
    before[0] = color[0];
    before[1] = color[1];
    before[2] = color[2];
    applyStages(basic, color);
    for (const change of changes) change(color);
    clampColor(color);
    protectSkin(grade.skin, before, color);
    if (showsSkin) skinMaskColour(before, color);
    clampColor(color);
  };
}

function lookFunction({ look }: ColorGrade, lut: CubeLut | null): ColorChange | null {
  const share = Math.min(1, (look?.intensity ?? 0) / 100);
  if (!lut || share <= 0) return null;
  const sample: Rgb = [0, 0, 0];
  return (color) => {
    sample[0] = color[0];
    sample[1] = color[1];
    sample[2] = color[2];
    sampleCube(lut, sample);
    clampColor(sample);
    blendColor(color, sample, share);
  };
}

function matchFunction({ match }: ColorGrade): ColorChange | null {
  if (!match || isNeutralMatch(match)) return null;
  const { gain, lift } = match;
  return (color) => {
    color[0] = clamp01(color[0] * gain[0] + lift[0]);
    color[1] = clamp01(color[1] * gain[1] + lift[1]);
    color[2] = clamp01(color[2] * gain[2] + lift[2]);
  };
}
