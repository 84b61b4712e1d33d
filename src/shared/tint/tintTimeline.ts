// The look that lies over the picture at any moment.

import { clamp01, smoothstep } from '../easing';
import { blendColor, hexToRgb01, rgbToHex } from '../grade/rgb';
import type { Project } from '../types/project';
import { TINT_AMOUNTS, type TintEase, type TintEvent, type TintLook, type TintTrack } from '../types/tint';
import { activeTint } from './activeTint';
import { tintEventEnd } from './cleanTintTrack';
import { isIdentityTint, type TintMatrix, tintMatrix } from './tintMath';

export function easeTint(ease: TintEase, progress: number): number {
  return ease === 'smooth' ? smoothstep(progress) : clamp01(progress);
}

/** A colour that shows in only one of the looks is there all the way. */
export function mixLook(from: TintLook, to: TintLook, share: number): TintLook {
  const mixed = { ...from };
  for (const amount of TINT_AMOUNTS) mixed[amount] = from[amount] + (to[amount] - from[amount]) * share;
  mixed.washColor = mixColor(from.wash, from.washColor, to.wash, to.washColor, share);
  mixed.fillColor = mixColor(from.fill, from.fillColor, to.fill, to.fillColor, share);
  return mixed;
}

function mixColor(
  fromAmount: number,
  fromColor: string,
  toAmount: number,
  toColor: string,
  share: number,
): string {
  if (fromAmount === 0) return toColor;
  if (toAmount === 0) return fromColor;
  const color = hexToRgb01(fromColor);
  blendColor(color, hexToRgb01(toColor), share);
  return rgbToHex(color);
}

export function tintLookAt({ base, events }: TintTrack, sec: number): TintLook {
  let look = base;
  for (const event of events) {
    if (event.atSec > sec) break;
    if (tintEventEnd(event) > sec) {
      return mixLook(look, event.look, easeTint(event.ease, (sec - event.atSec) / event.durSec));
    }
    look = event.look;
  }
  return look;
}

/** The event whose look an edit at this time changes: the last that has begun. */
export function tintEventAt({ events }: TintTrack, sec: number, toleranceSec: number): TintEvent | null {
  return events.findLast(({ atSec }) => atSec <= sec + toleranceSec) ?? null;
}

/** Null while the picture shows untinted. */
export function tintMatrixAt(project: Pick<Project, 'tint'>, sec: number): TintMatrix | null {
  const track = activeTint(project);
  const matrix = track && tintMatrix(tintLookAt(track, sec));
  return matrix && !isIdentityTint(matrix) ? matrix : null;
}
