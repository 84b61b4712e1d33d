// The six basic amounts as stages that act on each pixel by itself: the window's styling and FFmpeg know them too,
// so a grade of these alone needs no table.

import { clamp01 } from '../easing';
import type { BASIC_AMOUNTS, ColorGrade } from '../types/grade';
import { applyMatrix, clampColor, LUMA, type Matrix, type Rgb } from './rgb';

export type BasicAmounts = Pick<ColorGrade, (typeof BASIC_AMOUNTS)[number]>;

/** In this order; the result of each is held within 0 to 1. */
export interface GradeStages {
  /** Null when colours keep their strength. */
  readonly saturation: Matrix | null;
  readonly gain: Readonly<Rgb>;
  /** Added to each channel after the gain. */
  readonly offset: number;
  readonly power: number;
}

/** How far a full warmth and a full tint move a channel. */
export const WARM = 0.25;
export const TINT = 0.2;

export function gradeStages(grade: BasicAmounts): GradeStages {
  const contrast = 1 + grade.contrast / 100;
  const light = 2 ** grade.exposure * contrast;
  const warm = (grade.temperature / 100) * WARM;
  const tint = (grade.tint / 100) * TINT;
  return {
    saturation: saturationMatrix(1 + grade.saturation / 100),
    gain: [light * (1 + warm) * (1 + tint / 2), light * (1 - tint), light * (1 - warm) * (1 + tint / 2)],
    offset: 0.5 * (1 - contrast),
    power: 2 ** (-grade.midtones / 100),
  };
}

export function applyStages(stages: GradeStages, color: Rgb): void {
  if (stages.saturation) {
    applyMatrix(stages.saturation, color);
    clampColor(color);
  }
  color[0] = applyChannel(stages, 0, color[0]);
  color[1] = applyChannel(stages, 1, color[1]);
  color[2] = applyChannel(stages, 2, color[2]);
}

/** Grades pixels (red, green, blue and alpha, a byte each) by the basic amounts alone. */
export function gradePixels(grade: BasicAmounts, pixels: Uint8ClampedArray): void {
  const stages = gradeStages(grade);
  const [reds, greens, blues] = ([0, 1, 2] as const).map((channel) =>
    Uint8ClampedArray.from({ length: 256 }, (_, value) => 255 * applyChannel(stages, channel, value / 255)),
  ) as [Uint8ClampedArray, Uint8ClampedArray, Uint8ClampedArray];
  const color: Rgb = [0, 0, 0];
  for (let at = 0; at < pixels.length; at += 4) {
    if (stages.saturation) {
      for (const channel of [0, 1, 2] as const) color[channel] = pixels[at + channel] as number;
      applyMatrix(stages.saturation, color);
      pixels.set(color, at);
    }
    pixels[at] = reds[pixels[at] as number] as number;
    pixels[at + 1] = greens[pixels[at + 1] as number] as number;
    pixels[at + 2] = blues[pixels[at + 2] as number] as number;
  }
}

function applyChannel({ gain, offset, power }: GradeStages, channel: 0 | 1 | 2, value: number): number {
  const lit = clamp01(value * gain[channel] + offset);
  return power === 1 ? lit : lit ** power;
}

function saturationMatrix(strength: number): Matrix | null {
  if (Math.abs(strength - 1) <= 1e-9) return null;
  const [red, green, blue] = LUMA.map((weight) => (1 - strength) * weight) as Rgb;
  return [
    [red + strength, green, blue],
    [red, green + strength, blue],
    [red, green, blue + strength],
  ];
}
