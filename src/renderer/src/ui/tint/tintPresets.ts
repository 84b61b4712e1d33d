/*
 * Builds the panel's column of preset keys and, below them, the swatches for the fade color. A key
 * press hands its preset and the color picked at that moment to the store's action. The picked
 * color lives only in the closure of one call, not in the project.
 */
import { smallKey } from '../../faywick/smallKey';
import { make } from '../../parts/make';
import { SwatchRow } from '../../parts/swatchRow';
import type { TintPreset } from '../../state/ops/picture/tintOps';
import { PRESET_WORDS, tintPresetAction } from '../../state/ops/picture/tintTrackCommands';
import type { ProjectStore } from '../../state/projectStore';

const FADE_COLORS = ['#000000', '#ffffff', '#c8102e', '#1e5aa8', '#f2a900', '#2e8b57', '#6a3d9a'];
/**
 * One of the colors above, so the swatch row starts on a color it offers.
 */
const FIRST_FADE_COLOR = '#c8102e';

const PRESETS: readonly (readonly [preset: TintPreset, icon: string, desc: string])[] = [
  [
    'black',
    'tint-fade-black',
    "A tint event at the playhead: the picture fades to black over the Event Length. Drag the event's end on the Tint strip for a slower or faster fade.",
  ],
  [
    'white',
    'tint-fade-white',
    'A tint event at the playhead: the picture fades to white over the Event Length.',
  ],
  [
    'color',
    'tint-fade-color',
    'A tint event at the playhead: the picture fades to the colour picked below, over the Event Length.',
  ],
  [
    'desaturate',
    'tint-desaturate',
    'A tint event at the playhead: the colour drains out to black and white. Add Back to Normal later to end the grey section.',
  ],
  ['normal', 'tint-normal', 'A tint event at the playhead: the picture changes back to as it is, untinted.'],
];

/** Changes that are added at the playhead with one press. */
export function tintPresets(store: ProjectStore): HTMLElement[] {
  // Shared by the keys and the swatches. Keys read it when pressed, so a color picked later still
  // counts. It goes along with each preset, not only Fade to Color.
  let fadeColor = FIRST_FADE_COLOR;
  const keys = PRESETS.map(([preset, icon, desc]) =>
    smallKey(icon, PRESET_WORDS[preset], desc, (key) => tintPresetAction(store, preset, fadeColor, key)),
  );
  const colors = new SwatchRow({
    name: 'Fade Color',
    what: 'the colour Fade to Color fades to',
    colors: FADE_COLORS,
    onPick: (color) => {
      // A pick without a color keeps the last one, so there is a color to fade to at all times.
      fadeColor = color ?? fadeColor;
    },
  });
  colors.show(fadeColor);
  return [make('div', 'fw-irow', ...keys), make('div', 'fw-label', 'Fade Color'), colors.el];
}
