// How numbers, colours and sizes are written for FFmpeg.

import { isHexColor } from '#shared/colors';

/** Up to 6 decimals in the shortest form, never with an exponent. */
export function num(value: number): string {
  return short(value, 6);
}

/** Loudness figures: up to 2 decimals. */
export function f2(value: number): string {
  return short(value, 2);
}

/** An exact half rounds away from zero. */
function short(value: number, decimals: number): string {
  const size = Math.abs(value);
  const text = size.toFixed(decimals).replace(/\.?0+$/, '');
  return value < 0 && text !== '0' ? `-${text}` : text;
}

/** Six hex digits, with or without "#"; anything else is black. */
export function ffColor(color: string): string {
  const hex = `#${color.trim().replace(/^#/, '')}`;
  return isHexColor(hex) ? `0x${hex.slice(1).toLowerCase()}` : '0x000000';
}

/** The nearest even number of pixels, at least 2. */
export function even(pixels: number): number {
  return Math.max(2, Math.round(pixels / 2) * 2);
}
