import { type Levels, noiseOverTime } from '#shared/sound/noiseOverTime';
import { percentile } from '#shared/sound/peakMath';
import { HOP, SAMPLE_RATE } from './gateMath';
import { BANDS, STRAY_DB } from './noiseBands';

/** Of a whole file, half of the frames tell as much of its noise. */
export const LEARN_HOP = 2 * HOP;
/** Frames from one moment to the next. */
export const MOMENT_FRAMES = 5;
export const MOMENT_HOP = MOMENT_FRAMES * LEARN_HOP;

/** A noise is no louder than what is heard this many moments before and after. */
const NEAR_MOMENTS = 2;
/** Above 6 kHz. */
const FIRST_HIGH_BAND = BANDS - 2;
/** Packed sound has holes in its highest band, which are no softer noise. */
const HOLES_SHARE = 0.75;

/**
 * Takes the levels of the moments in which the noise is heard alone, and of all that is heard from each moment to the
 * next. Answers those of the noise in every moment, rather too low than too high.
 */
export function noiseLevels(
  alone: readonly (Levels | undefined)[],
  heard: readonly (Levels | undefined)[],
): Levels[] {
  const noise = Array.from({ length: BANDS }, (_, band) =>
    noiseOverTime(
      Float64Array.from(alone, (levels) => levels?.[band] ?? Number.NaN),
      MOMENT_HOP / SAMPLE_RATE,
    ),
  );
  return alone.map((_, at) => {
    const levels = Float64Array.from(noise, (ofBand) => ofBand[at] as number);
    const near = heard
      .slice(Math.max(0, at - NEAR_MOMENTS), at + NEAR_MOMENTS)
      .filter((one) => one !== undefined);
    return near.length > 0 ? noLouderThan(near, levels) : levels;
  });
}

/** Noise sinks in all bands together: those without much of a voice tell it for the others. */
function noLouderThan(sounds: readonly Levels[], noise: Levels): Levels {
  const excessDb = noise.map((db, band) => {
    const near = Float64Array.from(sounds, (sound) => sound[band] as number).sort();
    const softest = percentile(near, band === BANDS - 1 ? HOLES_SHARE : 0) as number;
    return Math.max(0, db - softest - (STRAY_DB[band] as number));
  });
  const sunkDb = Math.max(...excessDb.subarray(FIRST_HIGH_BAND));
  return noise.map((db, band) => db - Math.max(sunkDb, excessDb[band] as number));
}
