import type { AmountLimit } from './types/grade';

/** Within the range, but not moved onto a step; what is no finite number becomes the minimum. */
export function clampAmount({ min, max }: Pick<AmountLimit, 'min' | 'max'>, value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? Math.min(max, Math.max(min, value)) : min;
}

/** On the nearest step and within the range. */
export function clampTo(limit: AmountLimit, value: number): number {
  const stepped = Math.round(value / limit.step) * limit.step;
  return clampAmount(limit, Math.round(stepped * 1e4) / 1e4);
}
