// How far the sounds of a file rise above its noise, told from its spectrum.

import { bandEdgeHz, levelPowers } from '../spectrum/levels';
import type { SpectrumLevels } from '../types/media';
import { noiseSwell } from './noiseSwell';

/** Where voices are. */
const FROM_HZ = 100;
const TO_HZ = 14_000;
/** A band that is as soft is silent, whatever the file. */
const SILENT_DB = -76;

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

/** Each band is held against its own noise, so that a rumble hides no "s". `binHz`: how finely pitches were told. */
export function soundRises(spectrum: SpectrumLevels, binHz: number): SoundRises {
  const { levels, bands, minHz, maxHz } = spectrum;
  const silence = 10 ** (SILENT_DB / 10);
  const powers = levelPowers(spectrum.floorDb).map((power) => Math.max(silence, power));
  const rises = new Float64Array(levels.length / bands);
  const swells = new Float64Array(rises.length);
  const voiceBands = Array.from({ length: bands }, (_, band) => band).filter((band) => {
    const hz = bandEdgeHz(band, bands, minHz, maxHz);
    return hz >= FROM_HZ && hz < TO_HZ;
  });
  const { aloneShare, swellsOf } = noiseSwell(spectrum, binHz, voiceBands);
  for (const band of voiceBands) {
    const noise = powers[quietLevel(spectrum, band)] as number;
    const ownSwells = swellsOf(band);
    for (let at = 0; at < rises.length; at += 1) {
      const swell = ownSwells[at] as number;
      (rises[at] as number) += (powers[levels[at * bands + band] as number] as number) / noise / swell;
      (swells[at] as number) += swell;
    }
  }
  const inDb = (sum: number) => 10 * Math.log10(sum / voiceBands.length);
  return { rises: rises.map(inDb), swells: swells.map(inDb), aloneShare };
}

/** The level that a band stays below in the file's quieter moments. */
function quietLevel({ levels, bands }: SpectrumLevels, band: number): number {
  const counts = new Uint32Array(256);
  for (let at = band; at < levels.length; at += bands) (counts[levels[at] as number] as number) += 1;
  const wanted = (NOISE_SHARE * levels.length) / bands;
  let counted = 0;
  return counts.findIndex((count) => {
    counted += count;
    return counted >= wanted;
  });
}
