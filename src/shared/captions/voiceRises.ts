// How far the sounds of a file rise above its noise, which may swell and sink while somebody speaks on.

import { audiblePowers, LEVELS, levelOfShare, quietLevels } from '../sound/soundRises';
import type { SpectrumLevels } from '../types/media';

/** The noise is heard anew so often, from what lies so near. */
const MOMENT_SEC = 0.2;
const NEAR_SEC = 0.5;
/**
 * While somebody speaks, so much of what is heard is still noise: between two sounds, and at the pitches that the voice
 * leaves out by then.
 */
const NEAR_NOISE_SHARE = 0.3;
/** In levels: noise hardly sinks below that of the quieter moments, and after a gap without any sound it is back at once. */
const LEAST_SWELL = -2;

/** In dB, for each column of a spectrum. */
export interface VoiceRises {
  /** How far it rises above the noise. */
  readonly rises: Float32Array;
  /** How much louder than in the file's quieter moments the noise is by then. */
  readonly swells: Float32Array;
}

/** Each band is held against its own noise, so that a rumble hides no "s". */
export function voiceRises(spectrum: SpectrumLevels): VoiceRises {
  const { levels, bands, colsPerSec, floorDb } = spectrum;
  const powers = audiblePowers(spectrum);
  const quiet = quietLevels(spectrum, { firstBand: 0, endBand: bands });
  const rises = new Float32Array(levels.length / bands);
  const swells = new Float32Array(rises.length);
  const columns = Math.round(MOMENT_SEC * colsPerSec);
  const reach = Math.round(NEAR_SEC * colsPerSec);
  for (let first = 0; first < rises.length; first += columns) {
    const end = Math.min(first + columns, rises.length);
    const near = levels.subarray(Math.max(0, first - reach) * bands, (end + reach) * bands);
    const swell = Math.max(LEAST_SWELL, noiseSwell(near, quiet));
    swells.fill((swell * -floorDb) / (LEVELS - 1), first, end);
    const noise = Float64Array.from(
      quiet,
      (level) => powers[Math.min(LEVELS - 1, Math.max(0, level + swell))] as number,
    );
    for (let at = first; at < end; at += 1) {
      let sum = 0;
      for (let band = 0; band < bands; band += 1) {
        sum += (powers[levels[at * bands + band] as number] as number) / (noise[band] as number);
      }
      rises[at] = 10 * Math.log10(sum / bands);
    }
  }
  return { rises, swells };
}

/** By how many levels the bands lie above their quiet ones where they are softest. All of them swell alike. */
function noiseSwell(levels: Uint8Array, quiet: Uint8Array): number {
  const counts = new Uint32Array(2 * LEVELS);
  for (let band = 0; band < quiet.length; band += 1) {
    const usual = quiet[band] as number;
    // Nothing swells in a band that is silent.
    if (usual === 0) continue;
    for (let at = band; at < levels.length; at += quiet.length) {
      (counts[LEVELS + (levels[at] as number) - usual] as number) += 1;
    }
  }
  return levelOfShare(NEAR_NOISE_SHARE, counts) - LEVELS;
}
