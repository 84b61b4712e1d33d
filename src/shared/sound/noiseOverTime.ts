// How loud a noise is over time, also while something else is heard over it.

/** So long before and after a moment the noise is taken to be even, or to swell or sink evenly. */
const EVEN_SEC = 0.45;
/** What swells faster is a sound, such as a long "sh". */
const MAX_SWELL_DB_PER_SEC = 6;

/** How loud each band of pitches is, in dB. */
export type Levels = Float64Array;
/** How loud one band is in each moment, in dB: NaN where it isn't known. */
export type BandOverTime = Float64Array;

/** Takes a band in the moments in which a noise is heard alone. In between it is as loud as on the softer side. */
export function noiseOverTime(alone: BandOverTime, momentSec: number): BandOverTime {
  const maxSwellDb = MAX_SWELL_DB_PER_SEC * momentSec;
  const even = nearMedians(alone, Math.round(EVEN_SEC / momentSec));
  const swelling = withoutLeaps(even, maxSwellDb);
  const sinking = withoutLeaps(even.toReversed(), maxSwellDb).reverse();
  const noise = new Float64Array(alone.length);
  for (let at = 0; at < noise.length; at += 1) {
    noise[at] = Math.max(swelling[at] as number, sinking[at] as number);
  }
  fillGaps(noise);
  return noise;
}

/** The median around each known moment: any of them may hold some of a voice after all. */
function nearMedians(levels: BandOverTime, reach: number): BandOverTime {
  const medians = new Float64Array(levels.length).fill(Number.NaN);
  const sorted = new Float64Array(2 * reach + 1);
  for (let at = 0; at < levels.length; at += 1) {
    if (Number.isNaN(levels[at])) continue;
    let count = 0;
    const end = Math.min(levels.length, at + reach + 1);
    for (let near = Math.max(0, at - reach); near < end; near += 1) {
      const db = levels[near] as number;
      if (Number.isNaN(db)) continue;
      let place = count;
      for (; place > 0 && (sorted[place - 1] as number) > db; place -= 1) {
        sorted[place] = sorted[place - 1] as number;
      }
      sorted[place] = db;
      count += 1;
    }
    medians[at] = sorted[(count - 1) >> 1] as number;
  }
  return medians;
}

/** Where the noise swells too fast, it is taken to be as loud as it can be by then. */
function withoutLeaps(levels: BandOverTime, maxSwellDb: number): BandOverTime {
  const limited = new Float64Array(levels.length).fill(Number.NaN);
  let limit = Number.POSITIVE_INFINITY;
  for (let at = 0; at < levels.length; at += 1) {
    limit += maxSwellDb;
    if (Number.isNaN(levels[at])) continue;
    limit = Math.min(limit, levels[at] as number);
    limited[at] = limit;
  }
  return limited;
}

/** With the softer of the levels before and after. */
function fillGaps(levels: BandOverTime): void {
  let end = 0;
  for (let at = 0; at <= levels.length; at += 1) {
    if (Number.isNaN(levels[at])) continue;
    // Beyond the first and the last level there is none.
    const before = levels[end - 1] ?? Number.POSITIVE_INFINITY;
    const after = levels[at] ?? Number.POSITIVE_INFINITY;
    if (at > end) levels.fill(Math.min(before, after), end, at);
    end = at + 1;
  }
}
