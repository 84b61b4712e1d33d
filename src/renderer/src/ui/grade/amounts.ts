/*
 * Describes the rulers of the grade panel: their names, units, decimals and hints. amountRowSpec()
 * takes a key, finds its description in the table and joins it with the limit for the same key.
 * The look's intensity bypasses the table with a ready spec, since its key and limit are separate
 * from those of the other amounts.
 */
import type { GradeRuler } from '#shared/grade/gradeAmounts';
import { GRADE_LIMITS, LOOK_INTENSITY_LIMIT } from '#shared/types/grade';
import type { AmountDef, RulerRowSpec } from '../../parts/panel/rulerRow';

/**
 * Spread into the entries that show whole numbers without a unit.
 */
const plain = { unit: '', decimals: 0 } as const;

/**
 * Entries are found by key, so their order here does not set the order of the rows. Each
 * GradeRuler needs an entry: the lookup casts its result, so the compiler would not report one
 * that is absent.
 */
const GRADE_AMOUNT_DEFS: readonly AmountDef<GradeRuler>[] = [
  {
    key: 'exposure',
    name: 'Exposure',
    unit: 'EV',
    decimals: 2,
    desc: 'More or less light, in stops: +1 doubles it, -1 halves it.',
  },
  {
    ...plain,
    key: 'contrast',
    name: 'Contrast',
    desc: 'Pushes darks and lights apart (+) or together (-), around mid grey.',
  },
  {
    ...plain,
    key: 'midtones',
    name: 'Midtones',
    desc: 'Lifts (+) or sinks (-) the middle of the picture; black and white stay.',
  },
  {
    ...plain,
    key: 'highlights',
    name: 'Highlights',
    desc: 'The bright parts: - brings back a blown-out sky or window, + makes them glow.',
  },
  {
    ...plain,
    key: 'shadows',
    name: 'Shadows',
    desc: 'The dark parts: + opens up faces in shade, - makes them moodier.',
  },
  {
    ...plain,
    key: 'whites',
    name: 'Whites',
    desc: 'The very brightest: + brighter whites, - pulls clipped whites back to grey.',
  },
  {
    ...plain,
    key: 'blacks',
    name: 'Blacks',
    desc: 'The very darkest: + lifted, faded blacks (a film look), - deeper blacks.',
  },
  {
    ...plain,
    key: 'saturation',
    name: 'Saturation',
    desc: 'Stronger (+) or weaker (-) colour. -100 is black and white.',
  },
  {
    ...plain,
    key: 'vibrance',
    name: 'Vibrance',
    desc: 'Like Saturation, but dull colours move most and strong ones least, so skin stays natural.',
  },
  {
    ...plain,
    key: 'temperature',
    name: 'Warmth',
    desc: 'Warmer, toward orange (+), or cooler, toward blue (-).',
  },
  { ...plain, key: 'tint', name: 'Tint', desc: 'Toward magenta (+) or toward green (-).' },
  {
    key: 'skin',
    name: 'Skin Protect',
    unit: '%',
    decimals: 0,
    desc:
      'How much faces and skin keep the colour they had before the grade (they still get its brightness). Press ' +
      'Show Skin to see what counts as skin.',
  },
  {
    ...plain,
    key: 'liftLevel',
    name: 'Lift',
    desc: 'The darks: + lifts them (faded, milky), - sinks them. White does not move.',
  },
  {
    ...plain,
    key: 'gammaLevel',
    name: 'Gamma',
    desc: 'The middle: + brighter, - darker. Black and white do not move.',
  },
  {
    ...plain,
    key: 'gainLevel',
    name: 'Gain',
    desc: 'The brights: + brighter, - darker. Black does not move.',
  },
];

/**
 * A share from none to all of the look, hence not signed.
 */
const LOOK_ROW_SPEC: RulerRowSpec<'look'> = {
  def: {
    key: 'look',
    name: 'Intensity',
    unit: '%',
    decimals: 0,
    desc: 'How much of the look is mixed in: 100 is the LUT as made, 0 is none of it.',
  },
  limit: LOOK_INTENSITY_LIMIT,
  signed: false,
};

/** What a ruler of the panel sets; "look" is how much of the look is mixed in. */
export type AmountKey = GradeRuler | 'look';

/**
 * For 'contrast' this gives the table's entry, the limit under 'contrast' and signed true; for
 * 'skin' signed is false.
 */
export function amountRowSpec(key: AmountKey): RulerRowSpec<AmountKey> {
  // Past this line the key is narrowed to a GradeRuler, which both the table and the limits are
  // keyed by.
  if (key === 'look') return LOOK_ROW_SPEC;
  const def = GRADE_AMOUNT_DEFS.find((one) => one.key === key) as AmountDef<GradeRuler>;
  // Skin Protect is a share in percent, with no negative side to show.
  return { def, limit: GRADE_LIMITS[key], signed: key !== 'skin' };
}
