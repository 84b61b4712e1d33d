// When somebody is heard in a file, told from its spectrum: in a noisy room the end of "box" is only heard by its pitch.

import { levelPowers } from '../spectrum/levels';
import type { SpectrumLevels } from '../types/media';
import { percentile } from './peakMath';
import { NOISE_SHARE, soundRises } from './soundRises';

export interface HeardMoments {
  readonly perSec: number;
  /** 1 for each moment in which something is heard. The first one lies around the file's start. */
  readonly heard: Uint8Array;
}

/** A file's loud moments are about as loud as its voice. */
const VOICE_SHARE = 0.98;
const QUIETEST_SHARE = 0.02;
/** Where these lie closer together, as in music, all is heard that isn't next to silent. */
const STEADY_DB = 6;
const STEADY_SILENCE_DB = -50;
/** Unless the loudest second rises as far: then there are a few words in a long silence, or in nothing but noise. */
const FEW_WORDS_DB = 10;
const FEW_WORDS_IN_NOISE_DB = 4;
const NOISE_ALONE_SHARE = 0.9;

/** Sounds rise this much of the way from the noise to the voice. Over noise that doesn't sway, a little less will do. */
const SOUND_RISE = 0.4;
const EVEN_DB = 3;
/** No noise strays so far from its level for as long as a sound lasts. */
const MIN_SOUND_RISE_DB = 2.5;
/** Their soft beginnings and ends. */
const SOFT_RISE = 0.08;
const MIN_SOFT_RISE_DB = 1.2;

/** Shorter sounds, such as the clicks of keys, are not heard. */
const MIN_SOUND_SEC = 0.125;
const SYLLABLE_GAP_SEC = 0.05;
/** How far a word may go on softly, and for how long its consonants hold it up. */
const SOFT_SEC = 0.5;
const CLOSURE_SEC = 0.1;

export function heardMoments(spectrum: SpectrumLevels): HeardMoments {
  const perSec = spectrum.colsPerSec;
  const { rises, swells, aloneShare } = soundRises(spectrum);
  const heard = new Uint8Array(rises.length);
  const sorted = rises.toSorted();
  const noiseDb = percentile(sorted, NOISE_SHARE) ?? 0;
  const usualDb = (percentile(sorted, VOICE_SHARE) ?? 0) - noiseDb;
  const mostDb = (sorted.at(-perSec) ?? 0) - noiseDb;
  const fewWordsDb = aloneShare > NOISE_ALONE_SHARE ? FEW_WORDS_IN_NOISE_DB : FEW_WORDS_DB;
  const isSteady = usualDb < STEADY_DB;
  if (isSteady && mostDb < fewWordsDb) {
    return { perSec, heard: louderThan(STEADY_SILENCE_DB, spectrum) };
  }
  const rangeDb = isSteady ? mostDb : usualDb;
  const swayDb = noiseDb - (percentile(sorted, QUIETEST_SHARE) ?? 0);
  const soundDb = noiseDb + Math.max(MIN_SOUND_RISE_DB, SOUND_RISE * rangeDb - Math.max(0, EVEN_DB - swayDb));
  const softDb = noiseDb + Math.max(MIN_SOFT_RISE_DB, SOFT_RISE * rangeDb);
  // Over louder noise the same voice rises less.
  const mostLessDb = soundDb - noiseDb - MIN_SOUND_RISE_DB;
  const sounds = rises.map(
    (rise, at) => rise + Math.min(mostLessDb, Math.max(0, SOUND_RISE * (swells[at] as number))),
  );
  for (const run of runsOver(sounds, soundDb, SYLLABLE_GAP_SEC * perSec)) {
    if (run[1] - run[0] >= MIN_SOUND_SEC * perSec) heard.fill(1, ...withSoftEnds(run, rises, softDb, perSec));
  }
  return { perSec, heard };
}

/** From the first moment to after the last one. */
type Run = [from: number, to: number];

/** A sound with the soft moments before and after it, which a "t" or "k" may hold up. */
function withSoftEnds([from, to]: Run, rises: Float64Array, softDb: number, perSec: number): Run {
  const reach = SOFT_SEC * perSec;
  const closure = CLOSURE_SEC * perSec;
  const isSoft = (at: number) => (rises[at] ?? -Infinity) > softDb;
  let first = from;
  for (let at = from - 1; at >= from - reach && first - at <= closure + 1; at -= 1)
    if (isSoft(at)) first = at;
  let end = to;
  for (let at = to; at < to + reach && at - end <= closure; at += 1) if (isSoft(at)) end = at + 1;
  return [first, end];
}

function louderThan(limitDb: number, { levels, bands, floorDb }: SpectrumLevels): Uint8Array {
  const powers = levelPowers(floorDb);
  return Uint8Array.from({ length: levels.length / bands }, (_, at) => {
    let power = 0;
    for (const level of levels.subarray(at * bands, (at + 1) * bands)) power += powers[level] as number;
    return power > 10 ** (limitDb / 10) ? 1 : 0;
  });
}

/** The moments over this level, with the short gaps between them. */
function runsOver(rises: Float64Array, level: number, gap: number): Run[] {
  const runs: Run[] = [];
  for (let at = 0; at < rises.length; at += 1) {
    if ((rises[at] as number) <= level) continue;
    const last = runs.at(-1);
    if (last && at - last[1] <= gap) last[1] = at + 1;
    else runs.push([at, at + 1]);
  }
  return runs;
}
