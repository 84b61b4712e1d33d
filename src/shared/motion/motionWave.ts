// Repeatable movement: the same time always gives the same value.

/** As good as random, from 0 to 1. */
export function hash01(n: number, seed: number): number {
  const value = Math.sin(12.9898 * n + 78.233 * seed) * 43758.5453;
  return value - Math.floor(value);
}

/** A tremble within -1 to 1 that never seems to repeat. */
export function wobble(sec: number, rate: number, seed: number): number {
  const wave = (pace: number, shift: number) => Math.sin(2 * Math.PI * rate * pace * sec + shift * seed);
  return 0.5 * wave(1, 1.7) + 0.3 * wave(1.618, 2.9) + 0.2 * wave(2.414, 4.3);
}

/** How far into its current cycle a time lies. */
export function cyclePos(sec: number, periodSec: number): number {
  const period = Math.max(1e-6, periodSec);
  return ((sec % period) + period) % period;
}

/** One smooth rise and fall from 0 to `width`. */
export function bump(x: number, width: number): number {
  return x > 0 && x < width ? Math.sin((Math.PI * x) / width) : 0;
}
