import type { Animation, Film, Still } from '#shared/types/exportLayer';

/** Whether others may show through the picture itself. */
export function isSeeThrough(layer: Film | Still | Animation): boolean {
  return layer.kind !== 'film' || layer.key !== null || layer.alphaCodec !== null;
}

/** Colours that are see-through would run into the others when a picture is scaled or turned; cutting mixes none. */
export function withoutSeeThrough(format: string, filters: readonly string[]): string[] {
  if (filters.every((filter) => filter.startsWith('crop='))) return [...filters];
  return [
    `format=${format}`,
    'premultiply=inplace=1',
    ...filters,
    `format=${format}`,
    'unpremultiply=inplace=1',
  ];
}
