import { isHexColor } from '#shared/colors';

export type Rgb = readonly [red: number, green: number, blue: number];

/** From "#rrggbb" or "rgb(...)"; anything else is white. */
export function parseColor(text: string): Rgb {
  const [, numbers] = /^rgba?\((.*)\)$/.exec(text) ?? [];
  const parts = isHexColor(text)
    ? [1, 3, 5].map((at) => Number.parseInt(text.slice(at, at + 2), 16))
    : (numbers?.match(/\d+/g) ?? []).map(Number);
  const [red, green, blue] = parts;
  return red === undefined || green === undefined || blue === undefined
    ? [255, 255, 255]
    : [red, green, blue];
}

/** This share of a colour over another; the surface's own mixing takes much longer. */
export function mixColors(over: string, share: number, under: string): string {
  const base = parseColor(under);
  const mixed = parseColor(over).map((channel, at) => channel * share + (base[at] as number) * (1 - share));
  return `rgb(${mixed.map(Math.round).join(', ')})`;
}
