/**
 * Holds values within 0 to 1; smoothstep eases 0.25 to 0.15625.
 */
export function clamp01(value: number): number {
  return Math.min(1, Math.max(0, value));
}

/** Slow at both ends. */
export function smoothstep(value: number): number {
  const u = clamp01(value);
  return u * u * (3 - 2 * u);
}
