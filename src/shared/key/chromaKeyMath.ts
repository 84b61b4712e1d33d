// What a key does to one colour. Every part of the program looks it up in a table that is made here.

import { clamp01 } from '../easing';
import { CB_SCALE, CR_SCALE, hexToRgb01, LUMA, lumaOf, type Rgb } from '../grade/rgb';
import type { ChromaKey } from '../types/key';
import { keyModeOf } from './keyAmounts';

/** Takes what a key takes off a colour, in place, and answers how much of it stays: 1 for all, 0 for nothing. */
export type KeyFunction = (color: Rgb) => number;

/** Entries along each side of a key's table. */
export const KEY_LUT_SIZE = 65;

/** Colours nearer to grey than this have no direction to key in. */
const MIN_STRENGTH = 0.04;
/** The full tolerance or softness of a luma key: half of all brightness. */
const LUMA_SCALE = 0.5;

export function tooGreyForChroma(hex: string): boolean {
  return strengthOf(hexToRgb01(hex)) < MIN_STRENGTH;
}

/** A chroma key of a grey keys nothing. */
export function keyUsable(key: ChromaKey): boolean {
  return keyModeOf(key) === 'luma' || !tooGreyForChroma(key.color);
}

export function keyFunction(key: ChromaKey): KeyFunction {
  if (!keyUsable(key)) return () => 1;
  return keyModeOf(key) === 'luma' ? lumaKey(key) : chromaKey(key);
}

/** Red, green, blue and what stays of every entry, in the order of a .cube file. */
export function bakeKeyLut(key: ChromaKey, size = KEY_LUT_SIZE): Float32Array {
  const take = keyFunction(key);
  const table = new Float32Array(size ** 3 * 4);
  const color: Rgb = [0, 0, 0];
  let at = 0;
  for (let blue = 0; blue < size; blue++) {
    for (let green = 0; green < size; green++) {
      for (let red = 0; red < size; red++, at += 4) {
        color[0] = red / (size - 1);
        color[1] = green / (size - 1);
        color[2] = blue / (size - 1);
        table[at + 3] = take(color);
        table[at] = color[0];
        table[at + 1] = color[1];
        table[at + 2] = color[2];
      }
    }
  }
  return table;
}

/** Names a table: keys with the same name share one. The edge's amounts play no part in it. */
export function keyLutKey(key: ChromaKey): string {
  const { color, tolerance, softness, spill } = key;
  return [keyModeOf(key), color.toLowerCase(), tolerance, softness, spill].join('|');
}

function lumaKey({ color, tolerance, softness }: ChromaKey): KeyFunction {
  const picked = lumaOf(hexToRgb01(color));
  const reach = clamp01(tolerance / 100) * LUMA_SCALE;
  const soft = Math.max(0.002, clamp01(softness / 100) * LUMA_SCALE);
  return picked <= 0.5
    ? (one) => clamp01((lumaOf(one) - (picked + reach)) / soft)
    : (one) => clamp01((picked - reach - lumaOf(one)) / soft);
}

/** Brightness plays no part: an unevenly lit screen goes as a whole. */
function chromaKey(key: ChromaKey): KeyFunction {
  const picked = hexToRgb01(key.color);
  const strength = strengthOf(picked);
  const blueWay = cbOf(picked) / strength;
  const redWay = crOf(picked) / strength;
  /** The key's own colour reaches 1. */
  const opaqueBelow = 1 - clamp01(key.tolerance / 100);
  const soft = Math.max(0.005, clamp01(key.softness / 100));
  const spill = clamp01(key.spill / 100);

  return (color) => {
    const blueness = cbOf(color);
    const redness = crOf(color);
    const along = blueness * blueWay + redness * redWay;
    const across = Math.abs(blueness * redWay - redness * blueWay);
    if (along > 0 && spill > 0) {
      const luma = lumaOf(color);
      color[0] = luma + CR_SCALE * (redness - spill * along * redWay);
      color[2] = luma + CB_SCALE * (blueness - spill * along * blueWay);
      color[1] = clamp01((luma - LUMA[0] * color[0] - LUMA[2] * color[2]) / LUMA[1]);
      color[0] = clamp01(color[0]);
      color[2] = clamp01(color[2]);
    }
    return clamp01((opaqueBelow - (along - across) / strength) / soft);
  };
}

function cbOf(color: Readonly<Rgb>): number {
  return (color[2] - lumaOf(color)) / CB_SCALE;
}

function crOf(color: Readonly<Rgb>): number {
  return (color[0] - lumaOf(color)) / CR_SCALE;
}

function strengthOf(color: Readonly<Rgb>): number {
  return Math.hypot(cbOf(color), crOf(color));
}
