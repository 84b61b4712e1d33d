/*
 * Sets up a ruler number for the scale and ties it to the store. Scales stay fractions on the
 * ruler and in the store; percent exists only in text, made by `formatPercent` and turned back in
 * `parse`. Ruler, typing and preset key all end in `apply`, and `show` brings in the value to
 * display.
 */
import { MAX_SCALE, MIN_SCALE } from '#shared/types/project';
import { shortNumber } from '#shared/words';
import { registerUi } from '../../faywick/uiRegistry';
import { bezel, make } from '../../parts/make';
import { parseTyped } from '../../parts/panel/typable';
import { appSetting } from '../../state/appSettingsStore';
import type { ProjectStore } from '../../state/projectStore';
import { RulerNumber } from './rulerNumber';

/** The picture's size at the playhead. Scales are fractions of the fitted size and shown in percent. */
export class ScaleControl {
  readonly el: HTMLElement;
  /** Beside the preset key, for the choice of how the picture fits. */
  readonly fitSlot = make('div', 'scale-control__fit');
  readonly #scale: RulerNumber;

  constructor(store: ProjectStore) {
    const scale = new RulerNumber(store, {
      name: 'Scale',
      unit: '%',
      start: 1,
      step: stepSetting(),
      min: MIN_SCALE,
      max: MAX_SCALE,
      rulerMax: 4,
      desc:
        'Click to type the scale in percent. This sets the event that has started at the playhead (or the ' +
        "clip's own scale before its first event).",
      format: formatPercent,
      clean: cleanScale,
      // "150" becomes 1.5. What can't be read stays NaN through the division and the rounding,
      // fails the range check of the ruler number and so gets `typeHint` as its answer.
      parse: (text) => cleanScale(parseTyped(text) / 100),
      tooLow: (value) => `Scale: ${value}% would hide the picture. The smallest is 5%.`,
      typeHint: 'Scale: type a percent from 5 to 1000.',
      presets: [
        {
          value: 1,
          label: '100%',
          name: 'Scale 100%',
          desc: 'Size the picture to this much of its fitted size.',
        },
      ],
      // Reports a change each time, so a refusal can only come from the ruler number's own checks
      // of the range.
      apply: (value) => {
        store.setScaleForSelected(value);
        return { changed: true };
      },
    });
    this.#scale = scale;
    registerUi('scaleWell', scale.well);
    // Runs at each notice from the store, which is cheap: `setStep` returns at once unless the
    // step differs, and only then builds a new ruler.
    store.subscribe(() => scale.setStep(stepSetting()));
    this.el = make(
      'div',
      'scale-control',
      bezel('scale-control__well', scale.well),
      scale.bezel,
      make('div', 'scale-control__keys', ...scale.keys, this.fitSlot),
    );
  }

  show(scale: number, isShared: boolean): void {
    this.#scale.show(scale, isShared);
  }
}

function stepSetting(): number {
  // The setting is in percent and the ruler runs on fractions: 5 becomes 0.05.
  return appSetting('scaleStep') / 100;
}

function formatPercent(scale: number): string {
  return shortNumber(scale * 100, 1);
}

/** To a tenth of a percent. */
function cleanScale(scale: number): number {
  // 0.33333 becomes 0.333, shown as 33.3. This also takes off what adding up steps leaves behind,
  // as in 0.30000000000000004.
  return Math.round(scale * 1000) / 1000;
}
