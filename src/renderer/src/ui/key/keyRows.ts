/*
 * Turns the name of a key amount into the spec of its ruler row, with the words from the table
 * here and the range from `KEY_LIMITS`.
 */
import { KEY_LIMITS, type KeyAmount } from '#shared/types/key';
import type { RulerRowSpec } from '../../parts/panel/rulerRow';

/**
 * The type asks for an entry per `KeyAmount`, so a new amount does not compile until it has its
 * words here.
 */
const WORDS: Readonly<Record<KeyAmount, readonly [name: string, unit: string, desc: string]>> = {
  tolerance: [
    'Tolerance',
    '%',
    'How far from the screen colour still counts as screen. Raise it until the darker, unevenly lit parts of the screen go; lower it if the subject gets holes. Luma: how much brighter than the picked black still goes (a few % is usually enough).',
  ],
  softness: [
    'Softness',
    '%',
    'How wide the edge between screen and subject is. A little softness keeps hair and motion blur natural; 0 is a hard cut.',
  ],
  spill: [
    'Spill',
    '%',
    "Takes the screen's colour cast off what is kept (green fringes on hair, green light on skin), keeping brightness. Other colours are not touched. Chroma only: a luma key leaves colours as shot.",
  ],
  choke: [
    'Choke',
    'px',
    'Pushes the edge of what is kept into the subject by this many pixels of the movie, taking off a green or dark fringe that Spill cannot. 0 leaves the edge where the key put it.',
  ],
  core: [
    'Core Protect',
    'px',
    'Only this many pixels inside the edge are keyed. Deeper in, where the subject surrounds a spot on every side, it is kept as shot: no see-through patches and no spill on green clothes or reflections. 0 keys the whole picture.',
  ],
};

/**
 * Rows are in whole, unsigned steps whatever the amount. 'choke' gives the name 'Choke', the unit
 * 'px' and the range `KEY_LIMITS.choke`.
 */
export function keyRowSpec(key: KeyAmount): RulerRowSpec<KeyAmount> {
  const [name, unit, desc] = WORDS[key];
  return { def: { key, name, unit, desc, decimals: 0 }, limit: KEY_LIMITS[key], signed: false };
}
