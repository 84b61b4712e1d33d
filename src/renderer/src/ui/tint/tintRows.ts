/*
 * Turns a ruler's key into the full description of its row: words, unit, decimals, limits and
 * whether it shows a sign. The words and the length's limits are kept here, while the limits of
 * the look's amounts come from the shared tint types.
 */
import type { AmountLimit } from '#shared/types/grade';
import { TINT_LIMITS } from '#shared/types/tint';
import type { RulerRowSpec } from '../../parts/panel/rulerRow';
import type { TintRuler } from '../../state/ops/picture/tintCommands';

const LENGTH_LIMIT: AmountLimit = { min: 0.05, max: 20, step: 0.05 };

/**
 * The Record type makes the compiler ask for an entry here whenever a ruler is added.
 */
const WORDS: Readonly<Record<TintRuler, readonly [name: string, unit: string, desc: string]>> = {
  hue: [
    'Hue',
    'deg',
    'Turns every colour round the colour wheel: 180 swaps colours for their opposites. Greys stay grey.',
  ],
  saturation: [
    'Saturation',
    '',
    'Stronger (+) or weaker (-) colour over the whole picture. -100 is black and white.',
  ],
  brightness: [
    'Brightness',
    '',
    'Darker toward black (-) or lighter toward white (+). -100 is black, +100 is white.',
  ],
  contrast: [
    'Contrast',
    '',
    'Pushes darks and lights apart (+) or together (-), around mid grey. -100 is flat grey.',
  ],
  wash: [
    'Wash',
    '%',
    'The picture seen through a coloured gel: its light, in the wash colour. 100 is all gel (sepia, a blue night, a red alarm).',
  ],
  fill: [
    'Fill',
    '%',
    'A solid colour over the picture. 100 is the colour alone: an event to Fill 100 is a fade to that colour.',
  ],
  length: [
    'Change Time',
    's',
    'How long this event takes to change the picture to its look. Drag an end of the event on the Tint strip to do the same.',
  ],
};

/**
 * Length steps by 0.05 and so needs two decimals; the others show whole numbers. The sign follows
 * from the limit: length starts at 0.05 and has none, while a range that goes below 0 gets one.
 */
export function tintRowSpec(key: TintRuler): RulerRowSpec<TintRuler> {
  const [name, unit, desc] = WORDS[key];
  const isLength = key === 'length';
  const limit = isLength ? LENGTH_LIMIT : TINT_LIMITS[key];
  return { def: { key, name, unit, desc, decimals: isLength ? 2 : 0 }, limit, signed: limit.min < 0 };
}
