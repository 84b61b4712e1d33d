import { isHexColor, type Rgb, rgbOf } from '#shared/colors';

/** From "#rrggbb" or "rgb(...)"; anything else is white. */
export function parseColor(text: string): Rgb {
  if (isHexColor(text)) return rgbOf(text);
  const [, numbers] = /^rgba?\((.*)\)$/.exec(text) ?? [];
  const [red, green, blue] = (numbers?.match(/\d+/g) ?? []).map(Number);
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
