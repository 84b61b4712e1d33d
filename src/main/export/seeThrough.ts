import type { Animation, Film, Still } from '#shared/types/exportLayer';

/** Whether others may show through the picture itself. */
export function isSeeThrough(layer: Film | Still | Animation): boolean {
  return layer.kind !== 'film' || layer.key !== null || layer.alphaCodec !== null;
}

/** With 8 bits FFmpeg 9 makes video a level darker and greener, even where nothing shows through. */
export const PREMULTIPLY_VIDEO = ['format=yuva444p16le', 'premultiply=inplace=1'];

/** Colours that are see-through would run into the others when a picture is scaled or turned; cutting mixes none. */
export function withoutSeeThrough(format: string, filters: readonly string[]): string[] {
  if (filters.every((filter) => filter.startsWith('crop='))) return [...filters];
  return [
    ...(format.startsWith('yuva') ? PREMULTIPLY_VIDEO : [`format=${format}`, 'premultiply=inplace=1']),
    `format=${format}`,
    ...filters,
    `format=${format}`,
    'unpremultiply=inplace=1',
  ];
}
