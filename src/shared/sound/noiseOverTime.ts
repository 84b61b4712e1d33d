// How loud a noise is over time, also while something else is heard over it.

import { percentile } from './peakMath';

/** So long before and after a moment the noise is taken to be even, or to swell or sink evenly. */
const EVEN_SEC = 0.45;
/** What swells faster is a sound, such as a long "sh". */
const MAX_SWELL_DB_PER_SEC = 6;

/** How loud each band of pitches is, in dB. */
export type Levels = Float64Array;
type KnownLevels = readonly (Levels | undefined)[];

/** Takes the levels of the moments in which a noise is heard alone. In between it is as loud as on the softer side. */
export function noiseOverTime(alone: KnownLevels, momentSec: number): KnownLevels {
  const reach = Math.round(EVEN_SEC / momentSec);
  const maxSwellDb = MAX_SWELL_DB_PER_SEC * momentSec;
  const even = alone.map(
    (levels, at) => levels && medians(alone.slice(Math.max(0, at - reach), at + reach + 1)),
  );
  const swelling = withoutLeaps(even, maxSwellDb);
  const sinking = backwards(even, (levels) => withoutLeaps(levels, maxSwellDb));
  const known = swelling.map((levels, at) => levels && inEachBand(Math.max, levels, sinking[at]));
  const after = backwards(known, lastKnown);
  return lastKnown(known).map((before, at) => (before ? inEachBand(Math.min, before, after[at]) : after[at]));
}

/** Of the moments that are known, one at least: any of them may hold some of a voice after all. */
export function medians(levelsOfMoments: KnownLevels): Levels {
  const known = levelsOfMoments.filter((levels) => levels !== undefined);
  return (known[0] as Levels).map(
    (_, band) =>
      percentile(Float64Array.from(known, (levels) => levels[band] as number).sort(), 0.5) as number,
  );
}

/** Where the noise swells too fast, it is taken to be as loud as it can be by then. */
function withoutLeaps(levels: KnownLevels, maxSwellDb: number): KnownLevels {
  let limits: Levels | undefined;
  return levels.map((own) => {
    limits = limits?.map((db) => db + maxSwellDb);
    if (own) limits = inEachBand(Math.min, own, limits);
    return own && limits;
  });
}

function lastKnown(levels: KnownLevels): KnownLevels {
  let last: Levels | undefined;
  return levels.map((own) => {
    last = own ?? last;
    return last;
  });
}

function backwards(levels: KnownLevels, work: (levels: KnownLevels) => KnownLevels): KnownLevels {
  return work(levels.toReversed()).toReversed();
}

function inEachBand(
  pick: (a: number, b: number) => number,
  levels: Levels,
  others: Levels | undefined,
): Levels {
  return others ? levels.map((db, band) => pick(db, others[band] as number)) : levels;
}
