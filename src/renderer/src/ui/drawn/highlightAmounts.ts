/*
 * Describes the rulers that set a highlight's amounts. Names, units, decimals and help are written
 * here, while the range of each comes from HIGHLIGHT_LIMITS under the same key. HighlightPanel
 * gives the finished rows to its rulers and then asks for them by key.
 */
import { HIGHLIGHT_LIMITS, type HighlightAmount } from '#shared/types/highlight';
import type { AmountDef, RulerRowSpec } from '../../parts/panel/rulerRow';

/**
 * The type admits only keys of HighlightAmount but does not demand all of them: an amount left out
 * here still compiles, and then has no row for the panel to ask for.
 */
const HIGHLIGHT_AMOUNT_DEFS: readonly AmountDef<HighlightAmount>[] = [
  {
    key: 'strength',
    name: 'Strength',
    unit: '%',
    decimals: 0,
    desc: 'How bright the light is. Lower it over a bright picture so it does not shout; 100 is full.',
  },
  {
    key: 'thickness',
    name: 'Thickness',
    unit: 'px',
    decimals: 0,
    desc: "The ring's line, the glow's reach or the width of the sweeping band, in pixels of the frame.",
  },
  {
    key: 'speed',
    name: 'Speed',
    unit: '/s',
    decimals: 2,
    desc:
      'Laps a second for Ring, pulses a second for Glow, sweeps a second for Sweep. Slow (0.3 to 0.8) reads as ' +
      'calm.',
  },
  {
    key: 'boxW',
    name: 'Width',
    unit: 'px',
    decimals: 0,
    desc:
      "How wide the target is, before the clip's scale. Or drag the dashed box's left or right edge in the " +
      'preview.',
  },
  {
    key: 'boxH',
    name: 'Height',
    unit: 'px',
    decimals: 0,
    desc:
      "How tall the target is, before the clip's scale. Or drag the dashed box's top or bottom edge in the " +
      'preview.',
  },
];

export const HIGHLIGHT_ROWS: readonly RulerRowSpec<HighlightAmount>[] = HIGHLIGHT_AMOUNT_DEFS.map((def) => ({
  def,
  limit: HIGHLIGHT_LIMITS[def.key],
  signed: false,
}));
