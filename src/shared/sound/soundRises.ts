// How far the sounds of a file rise above its noise, told from its spectrum.

import { levelPowers } from '../spectrum/levels';
import type { SpectrumLevels } from '../types/media';

/** A band that is as soft is silent, whatever the file. */
const SILENT_DB = -76;
/** A spectrum tells so many apart. */
export const LEVELS = 256;

/** Noise is what is left in a file's quieter moments. */
const NOISE_SHARE = 0.2;

/** Bands that lie side by side. */
interface BandRange {
  readonly firstBand: number;
  readonly endBand: number;
}

/** The power of each level, none of them below silence. */
export function audiblePowers({ floorDb }: SpectrumLevels): Float64Array {
  const silence = 10 ** (SILENT_DB / 10);
  return levelPowers(floorDb).map((power) => Math.max(silence, power));
}

/** The level that each of these bands stays below in the file's quieter moments. */
export function quietLevels(spectrum: SpectrumLevels, listenedTo: BandRange): Uint8Array {
  const counts = countLevels(spectrum, listenedTo);
  return Uint8Array.from({ length: spectrum.bands }, (_, band) =>
    levelOfShare(NOISE_SHARE, counts.subarray(LEVELS * band, LEVELS * (band + 1))),
  );
}

/** How often each band has each level, band by band. */
function countLevels({ levels, bands }: SpectrumLevels, { firstBand, endBand }: BandRange): Uint32Array {
  const counts = new Uint32Array(LEVELS * bands);
  for (let at = 0; at < levels.length; at += bands) {
    for (let band = firstBand; band < endBand; band += 1) {
      (counts[LEVELS * band + (levels[at + band] as number)] as number) += 1;
    }
  }
  return counts;
}

/** The level that this share of all that was counted stays below. */
export function levelOfShare(share: number, counts: Uint32Array): number {
  const wanted = share * counts.reduce((sum, count) => sum + count, 0);
  let counted = 0;
  return counts.findIndex((count) => {
    counted += count;
    return counted >= wanted;
  });
}
