// How far the sounds of a file rise above its noise, told from its spectrum.

import { levelPowers } from '../spectrum/levels';
import type { SpectrumLevels } from '../types/media';
import { type BandRange, noiseSwell, type SwellingBands } from './noiseSwell';

/** Where voices are. */
const FROM_HZ = 100;
const TO_HZ = 14_000;
/** A band that is as soft is silent, whatever the file. */
const SILENT_DB = -76;
/** A spectrum tells so many apart. */
export const LEVELS = 256;

/** Noise is what is left in a file's quieter moments. */
export const NOISE_SHARE = 0.2;

export interface SoundRises {
  /** How far each moment rises above the noise, in dB. */
  readonly rises: Float64Array;
  /** How much louder than usual the noise is by then. */
  readonly swells: Float64Array;
  /** The share of the file in which there is nothing but noise or silence. */
  readonly aloneShare: number;
}

/** Each band is held against its own noise, so that a rumble hides no "s". */
export function soundRises(spectrum: SpectrumLevels): SoundRises {
  const { levels, bands, minHz, maxHz } = spectrum;
  const rises = new Float64Array(levels.length / bands);
  const swells = new Float64Array(rises.length);
  // The first band that begins at this pitch or above.
  const bandFrom = (hz: number) =>
    Math.min(bands, Math.ceil((bands * Math.log(hz / minHz)) / Math.log(maxHz / minHz)));
  const voiceBands = { firstBand: bandFrom(FROM_HZ), endBand: bandFrom(TO_HZ) };
  const { aloneShare, groups } = noiseSwell(spectrum, voiceBands);
  const overNoise = powersOverNoise(spectrum, voiceBands);
  for (const group of groups) addGroup({ rises, swells }, group, spectrum, overNoise);
  const inDb = (sum: number) => 10 * Math.log10(sum / (voiceBands.endBand - voiceBands.firstBand));
  return { rises: rises.map(inDb), swells: swells.map(inDb), aloneShare };
}

/** Adds up how far these bands rise above their noise, and how far that swells. */
function addGroup(
  sums: Pick<SoundRises, 'rises' | 'swells'>,
  { firstBand, endBand, swells }: SwellingBands,
  { levels, bands }: SpectrumLevels,
  overNoise: Float64Array,
): void {
  for (let at = 0; at < swells.length; at += 1) {
    let rise = 0;
    for (let band = firstBand; band < endBand; band += 1) {
      rise += overNoise[LEVELS * band + (levels[at * bands + band] as number)] as number;
    }
    const swell = swells[at] as number;
    (sums.rises[at] as number) += rise / swell;
    (sums.swells[at] as number) += (endBand - firstBand) * swell;
  }
}

/** How many times the power of its band's noise each level has, band by band. */
function powersOverNoise(spectrum: SpectrumLevels, listenedTo: BandRange): Float64Array {
  const powers = audiblePowers(spectrum);
  const quiet = quietLevels(spectrum, listenedTo);
  const overNoise = new Float64Array(LEVELS * spectrum.bands);
  for (let band = listenedTo.firstBand; band < listenedTo.endBand; band += 1) {
    const noise = powers[quiet[band] as number] as number;
    const ofBand = powers.map((power) => power / noise);
    overNoise.set(ofBand, LEVELS * band);
  }
  return overNoise;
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
