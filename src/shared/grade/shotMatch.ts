import { clampAmount } from '../amounts';
import { MATCH_GAIN_RANGE, MATCH_LIFT_RANGE, type ShotMatch } from '../types/grade';
import type { Rgb } from './rgb';

/** Red, green and blue of a picture, from 0 to 1. */
export interface FrameStats {
  readonly mean: Readonly<Rgb>;
  /** How far its pixels lie from the mean (the standard deviation). */
  readonly spread: Readonly<Rgb>;
  /** How many pixels are not transparent. */
  readonly count: number;
}

/** A channel that varies less has no contrast to match. */
const FLAT = 0.01;

export function frameStats(pixels: Uint8ClampedArray): FrameStats {
  const sums: Rgb = [0, 0, 0];
  const squares: Rgb = [0, 0, 0];
  let count = 0;
  for (let at = 0; at < pixels.length; at += 4) {
    if (pixels[at + 3] === 0) continue;
    count += 1;
    for (const channel of [0, 1, 2] as const) {
      const value = (pixels[at + channel] as number) / 255;
      sums[channel] += value;
      squares[channel] += value * value;
    }
  }
  const mean = sums.map((sum) => sum / Math.max(1, count)) as Rgb;
  const spread = squares.map((sum, channel) =>
    Math.sqrt(Math.max(0, sum / Math.max(1, count) - (mean[channel] as number) ** 2)),
  ) as Rgb;
  return { mean, spread, count };
}

/** The correction that gives a shot the brightness, contrast and cast of a reference, as far as it may go. */
export function fitMatch(shot: FrameStats, reference: FrameStats, from: string): ShotMatch {
  const gain = shot.spread.map((spread, channel) => {
    const wanted = reference.spread[channel] as number;
    return spread < FLAT || wanted < FLAT ? 1 : clampAmount(MATCH_GAIN_RANGE, wanted / spread);
  }) as Rgb;
  const lift = shot.mean.map((mean, channel) =>
    clampAmount(MATCH_LIFT_RANGE, (reference.mean[channel] as number) - (gain[channel] as number) * mean),
  ) as Rgb;
  return { gain, lift, from };
}
