/*
 * Describes the rulers of a shape clip, among them one for the opacity of the clip as a whole. The
 * list holds what differs from ruler to ruler; SHAPE_ROWS adds what they share, which is whole
 * numbers, no sign and a closing sentence about events, and finds the range of each by its key.
 */
import { SHAPE_LIMITS, type ShapeAmount } from '#shared/types/shape';
import type { AmountDef, RulerRowSpec } from '../../parts/panel/rulerRow';

/** A shape's amounts, and how solid its clip is. */
export type ShapeRuler = ShapeAmount | 'opacity';

/**
 * Opacity is no ShapeAmount, so its range stands here and not with those in SHAPE_LIMITS.
 */
const OPACITY_LIMIT = { min: 0, max: 100, step: 1 };

/**
 * Starts with a space because it is put straight after descriptions that end in a full stop.
 */
const FOLLOWS = ' With events (E) it glides from one event to the next.';

/**
 * Decimals are left out of the type because SHAPE_ROWS sets them to 0 for every ruler.
 */
const SHAPE_RULER_DEFS: readonly Omit<AmountDef<ShapeRuler>, 'decimals'>[] = [
  {
    key: 'opacity',
    name: 'Opacity',
    unit: '%',
    desc: 'How solid the whole rectangle is, fill, stroke and shadow together. 0 is gone.',
  },
  {
    key: 'fillOpacity',
    name: 'Fill',
    unit: '%',
    desc: 'How solid the fill is. 100 hides what is under it; 0 leaves only the stroke.',
  },
  {
    key: 'strokeWidth',
    name: 'Stroke',
    unit: 'px',
    desc: 'How thick the outline is, inside the box, in pixels of the frame. 0 is no outline.',
  },
  { key: 'strokeOpacity', name: 'Stroke Opacity', unit: '%', desc: 'How solid the outline is.' },
  {
    key: 'boxW',
    name: 'Width',
    unit: 'px',
    desc: "How wide it is, before the clip's scale. Or drag the dashed box's left or right edge in the preview.",
  },
  {
    key: 'boxH',
    name: 'Height',
    unit: 'px',
    desc: "How tall it is, before the clip's scale. Or drag the dashed box's top or bottom edge in the preview.",
  },
  {
    key: 'corner',
    name: 'Corners',
    unit: 'px',
    desc: 'How round the corners are. 0 is square; past half the height it is a pill.',
  },
  { key: 'shadowOpacity', name: 'Shadow', unit: '%', desc: 'How dark the drop shadow is. 0 is no shadow.' },
  {
    key: 'shadowBlur',
    name: 'Blur',
    unit: 'px',
    desc: "How soft the shadow's edge is. 0 is a hard copy of the shape.",
  },
  { key: 'shadowDistance', name: 'Distance', unit: 'px', desc: 'How far the shadow falls from the shape.' },
  {
    key: 'shadowAngle',
    name: 'Angle',
    unit: 'deg',
    desc: 'Which way the shadow falls: 0 right, 90 down, 180 left, 270 up.',
  },
];

/**
 * Each definition is copied, so the list above keeps its shorter descriptions. The test for
 * 'opacity' also narrows the key to a ShapeAmount, without which the lookup would not compile:
 * 'corner' gets SHAPE_LIMITS.corner, 'opacity' gets 0 to 100.
 */
export const SHAPE_ROWS: readonly RulerRowSpec<ShapeRuler>[] = SHAPE_RULER_DEFS.map((def) => ({
  def: { ...def, decimals: 0, desc: def.desc + FOLLOWS },
  limit: def.key === 'opacity' ? OPACITY_LIMIT : SHAPE_LIMITS[def.key],
  signed: false,
}));
