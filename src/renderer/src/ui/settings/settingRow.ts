/*
 * Keeps a readout and a ruler in step over one number. Dragging only rewrites the readout; letting
 * go and typing both end in `#settle`, which decides between refusing, ignoring and committing.
 * Values from outside enter through `show` or `sync` and are not reported back to the caller.
 */
import './rows.css';
import { writeNumber } from '#faywick/figures';
import type { Spinner } from '#faywick/physics';
import { complete, fw, refuse } from '../../faywick/fw';
import { make, rulerBody } from '../../parts/make';
import { makeTypable, parseTyped } from '../../parts/panel/typable';
import { clampSetting, formatSetting, type SettingDef } from '../../state/appSettings';
import { buildRow } from './row';

/** A number that is set by a ruler or by typing, with what it does beside it. */
export class SettingRow {
  readonly el: HTMLElement;
  readonly #def: SettingDef;
  readonly #onCommit: (value: number) => void;
  readonly #readout = make('span', 'fw-readout fw-readout--panel');
  readonly #ruler = rulerBody();
  readonly #spinner: Spinner | undefined;
  /**
   * The last accepted value. Previews leave it alone, so a refused drag can return to it.
   */
  #value: number;

  constructor(def: SettingDef, value: number, onCommit: (value: number) => void) {
    this.#def = def;
    this.#value = value;
    this.#onCommit = onCommit;
    const figure = make('div', 'setting-row__figure', this.#readout, make('span', 'fw-unit', def.unit));
    makeTypable(this.#readout, {
      name: def.name,
      desc: `Click to type a number from ${def.min} to ${def.max}.`,
      current: () => formatSetting(def, this.#value),
      onCommit: (text) => this.#takeTyped(parseTyped(text)),
    });
    // Needs `#def` and `#value` to be set already, since the ruler starts from them.
    this.#spinner = this.#buildRuler();
    this.el = buildRow(def, figure, this.#spinner ? this.#ruler : null);
    this.#write(value);
  }

  /** Leaves a drag of the ruler alone while the value is still the one it shows. */
  sync(value: number): void {
    if (!this.#isCurrent(value)) this.show(value);
  }

  show(value: number): void {
    this.#value = value;
    this.#write(value);
    // The ruler counts in steps from `rulerMin`. From 0 in steps of 0.1, the value 0.3 divides to
    // 2.9999999999999996, which rounding makes step 3.
    this.#spinner?.jumpTo(Math.round((value - this.#def.rulerMin) / this.#def.step));
    if (this.#spinner?.resting) this.#readout.classList.remove('is-live');
  }

  #buildRuler(): Spinner | undefined {
    const { rulerMin, max, step } = this.#def;
    const spinner = fw()?.ruler(this.#ruler, {
      min: rulerMin,
      max,
      step,
      value: this.#value,
      format: (value) => formatSetting(this.#def, value),
      // Kept within the ruler's ends, not the setting's: `rulerMin` may lie below `min`, and a
      // value between them shows during the drag but is refused on release.
      onPreview: (value) => this.#write(Math.min(max, Math.max(rulerMin, value))),
      onCommit: (value) => this.#settle(value),
    });
    this.#ruler.addEventListener('pointerdown', () => {
      if (!spinner?.resting) this.#readout.classList.add('is-live');
    });
    return spinner;
  }

  #settle(value: number): void {
    this.#readout.classList.remove('is-live');
    const { name, min, unit } = this.#def;
    if (value < min) {
      refuse(this.#ruler, `${name}: the smallest is ${formatSetting(this.#def, min)}${unit}.`);
      this.show(this.#value);
    } else if (this.#isCurrent(value)) {
      // No commit for an unchanged value, but a preview may have left another figure in the
      // readout.
      this.#write(this.#value);
    } else {
      // Stored before the callback, so that a `sync` arriving during it finds the value current
      // and leaves the ruler alone.
      this.#value = value;
      this.#onCommit(value);
      complete(this.#readout, 'fw-flash');
    }
  }

  #takeTyped(value: number): void {
    const { name, min, max } = this.#def;
    // NaN fails both comparisons and so is refused as well.
    if (value >= min && value <= max) {
      this.#settle(clampSetting(this.#def, value));
      // `#settle` does not move the ruler to a newly accepted value, so a typed one has to be
      // shown here.
      this.show(this.#value);
    } else {
      refuse(this.#readout, `${name}: type a number from ${min} to ${max}.`);
    }
  }

  /** Steps such as 0.1 do not add up exactly. */
  #isCurrent(value: number): boolean {
    // 0.1 + 0.2 and 0.3 differ by about 5.6e-17 and so count as the same value.
    return Math.abs(value - this.#value) <= 1e-9;
  }

  #write(value: number): void {
    writeNumber(this.#readout, formatSetting(this.#def, value));
  }
}
