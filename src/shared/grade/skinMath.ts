import { smoothstep } from '../easing';
import { blendColor, CB_SCALE, CR_SCALE, clampColor, lumaOf, type Rgb } from './rgb';

const SKIN: Rgb = [0.8, 0.6, 0.47];
const SKIN_ANGLE = hueOf(SKIN, lumaOf(SKIN));
/** Hues this near to that of skin count in full, those beyond the second not at all. */
const HUE_FULL = (18 * Math.PI) / 180;
const HUE_NONE = (38 * Math.PI) / 180;
/** How dark everything else is in the skin view. */
const VIEW_DIM = 0.3;

/** How much a colour counts as skin, from 0 to 1. */
export function skinWeight(color: Readonly<Rgb>): number {
  const luma = lumaOf(color);
  const blueness = (color[2] - luma) / CB_SCALE;
  const redness = (color[0] - luma) / CR_SCALE;
  // Much quicker than `Math.hypot`.
  const strength = Math.sqrt(blueness ** 2 + redness ** 2);
  if (strength < 1e-4) return 0;
  const share = strength / Math.max(0.05, luma);
  const saturation = rise(0.025, 0.07, share) * (1 - rise(0.45, 0.75, share));
  const brightness = rise(0.05, 0.14, luma) * (1 - rise(0.94, 0.995, luma));
  if (saturation * brightness === 0) return 0;
  const turn = Math.abs(hueOf(color, luma) - SKIN_ANGLE);
  const hue = 1 - rise(HUE_FULL, HUE_NONE, Math.min(turn, 2 * Math.PI - turn));
  return hue * saturation * brightness;
}

/** Gives skin back the colour that it had before the grade, at the brightness that the grade gave it. */
export function protectSkin(skin: number, before: Readonly<Rgb>, graded: Rgb): void {
  const weight = skin > 0 ? (skinWeight(before) * Math.min(100, skin)) / 100 : 0;
  if (weight === 0) return;
  const luma = lumaOf(before);
  const brighter = luma > 1e-4 ? Math.min(4, lumaOf(graded) / luma) : 0;
  const kept: Rgb = [before[0] * brighter, before[1] * brighter, before[2] * brighter];
  clampColor(kept);
  blendColor(graded, kept, weight);
}

/** Turns a graded colour into what the skin view shows: skin as shot, everything else as a dark grey. */
export function skinMaskColour(before: Readonly<Rgb>, graded: Rgb): void {
  graded.fill(lumaOf(graded) * VIEW_DIM);
  blendColor(graded, before, skinWeight(before));
}

function hueOf(color: Readonly<Rgb>, luma: number): number {
  return Math.atan2((color[0] - luma) / CR_SCALE, (color[2] - luma) / CB_SCALE);
}

function rise(from: number, to: number, value: number): number {
  return smoothstep((value - from) / (to - from));
}
