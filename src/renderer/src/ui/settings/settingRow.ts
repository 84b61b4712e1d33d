import './rows.css';
import type { Spinner } from '#faywick/physics';
import { complete, fw, refuse } from '../../faywick/fw';
import { formatSetting, type SettingDef } from '../../state/appSettings';
import { buildRow, element } from './row';

/** A number under a ruler, with what it does beside it. */
export class SettingRow {
  readonly el: HTMLElement;
  readonly #def: SettingDef;
  readonly #onCommit: (value: number) => void;
  readonly #readout = element('span', 'fw-readout fw-readout--panel');
  readonly #ruler = element('div', 'fw-ruler');
  readonly #spinner: Spinner | undefined;
  #value: number;

  constructor(def: SettingDef, value: number, onCommit: (value: number) => void) {
    this.#def = def;
    this.#value = value;
    this.#onCommit = onCommit;
    const unit = element('span', 'fw-unit');
    unit.textContent = def.unit;
    const figure = element('div');
    figure.append(this.#readout, unit);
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
    this.#spinner?.jumpTo(Math.round((value - this.#def.rulerMin) / this.#def.step));
  }

  #buildRuler(): Spinner | undefined {
    const { rulerMin, max, step } = this.#def;
    this.#ruler.append(
      ...['fw-ruler__scale', 'fw-ruler__fade', 'fw-ruler__needle'].map((part) => element('div', part)),
    );
    this.#ruler.addEventListener('pointerdown', ({ altKey }) => {
      if (!altKey) this.#readout.classList.add('is-live');
    });
    return fw()?.ruler(this.#ruler, {
      ...{ min: rulerMin, max, step, value: this.#value },
      format: (value) => formatSetting(this.#def, value),
      onPreview: (value) => this.#write(Math.min(max, Math.max(rulerMin, value))),
      onCommit: (value) => this.#settle(value),
    });
  }

  #settle(value: number): void {
    this.#readout.classList.remove('is-live');
    const { name, min, unit } = this.#def;
    if (value < min) {
      refuse(this.#ruler, `${name}: the smallest is ${formatSetting(this.#def, min)}${unit}.`);
      this.show(this.#value);
    } else if (this.#isCurrent(value)) {
      this.#write(this.#value);
    } else {
      this.#value = value;
      this.#onCommit(value);
      complete(this.#readout, 'fw-flash');
    }
  }

  /** Steps such as 0.1 do not add up exactly. */
  #isCurrent(value: number): boolean {
    return Math.abs(value - this.#value) <= 1e-9;
  }

  #write(value: number): void {
    this.#readout.textContent = formatSetting(this.#def, value);
  }
}
