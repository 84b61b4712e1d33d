import type { Rgb } from '#shared/colors';
import { parseColor } from './colors';

/** A pixel for each of the 256 levels, as an image's data holds it. */
export interface LevelPixels {
  readonly heard: Uint32Array;
  /** What the clip's cuts remove. */
  readonly cut: Uint32Array;
}

const LEVELS = 256;
/** Quiet levels fade into the tile. */
const FADE_FROM = 24;
const FADE_SPAN = 110;
const CUT_DIM = 0.28;

let known: { readonly bands: readonly string[]; readonly pixels: LevelPixels } | null = null;

/** The table for these colours, quiet to loud. */
export function levelPixels(bands: readonly string[]): LevelPixels {
  if (known?.bands.join() !== bands.join()) {
    const table = spectrumColorTable(bands);
    const dimmed = table.map((value, at) => (at % 4 === 3 ? value * CUT_DIM : value));
    known = {
      bands,
      pixels: { heard: new Uint32Array(table.buffer), cut: new Uint32Array(dimmed.buffer) },
    };
  }
  return known.pixels;
}

/** Red, green, blue and opacity of each level, one after another. */
function spectrumColorTable(bands: readonly string[]): Uint8ClampedArray<ArrayBuffer> {
  const colors = bands.length > 0 ? bands.map(parseColor) : [parseColor('')];
  const table = new Uint8ClampedArray(LEVELS * 4);
  for (let level = 0; level < LEVELS; level += 1) {
    const place = (level / (LEVELS - 1)) * (colors.length - 1);
    const below = Math.max(0, Math.min(colors.length - 2, Math.floor(place)));
    const from = colors[below] as Rgb;
    const to = colors[below + 1] ?? from;
    const mixed = from.map((channel, at) => channel + ((to[at] as number) - channel) * (place - below));
    table.set([...mixed, ((level - FADE_FROM) / FADE_SPAN) * 255], level * 4);
  }
  return table;
}
