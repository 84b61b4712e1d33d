import './rulerRow.css';
import type { Spinner } from '#faywick/physics';
import { clampTo } from '#shared/amounts';
import type { AmountLimit } from '#shared/types/grade';
import { complete, fw, refuse } from '../../faywick/fw';
import { bezel, make, rulerBody, setText } from '../make';
import { makeTypable, parseTyped } from './typable';

export interface AmountDef<Key extends string = string> {
  readonly key: Key;
  readonly name: string;
  readonly unit: string;
  readonly decimals: number;
  readonly desc: string;
}

export interface RulerRowSpec<Key extends string = string> {
  readonly def: AmountDef<Key>;
  readonly limit: AmountLimit;
  /** Whether the readout always shows on which side of 0 it is. */
  readonly signed: boolean;
}

export interface RulerRowHandlers<Key extends string = string> {
  /** While the ruler moves under the user's hand, or runs out. */
  preview(key: Key, value: number): void;
  /** Answers whether the value was taken. */
  commit(key: Key, value: number): boolean;
}

/** An amount with its name, set live by a ruler or by typing. */
export class RulerRow<Key extends string = string> {
  readonly el: HTMLElement;
  readonly #spec: RulerRowSpec<Key>;
  readonly #handlers: RulerRowHandlers<Key>;
  readonly #readout: HTMLElement;
  readonly #spinner: Spinner | undefined;
  /** The last value shown or taken. */
  #current = 0;
  /** From the press on the ruler until its value is taken. */
  #isLive = false;

  constructor(spec: RulerRowSpec<Key>, handlers: RulerRowHandlers<Key>) {
    const { def, limit } = spec;
    this.#spec = spec;
    this.#handlers = handlers;
    this.#readout = make('span', 'fw-readout', this.#format(0));
    const range = `from ${this.#format(limit.min)} to ${this.#format(limit.max)}.`;
    makeTypable(this.#readout, {
      name: def.name,
      desc: `${def.desc} Click to type a value ${range}`,
      current: () => this.#format(this.#current),
      onCommit: (text) => {
        const value = parseTyped(text);
        if (value >= limit.min && value <= limit.max) this.#apply(value);
        else refuse(this.#readout, `${def.name}: type a value ${range}`);
      },
    });

    const ruler = rulerBody();
    ruler.classList.add('fw-ruler--low');
    fw()?.attachTip(ruler, def);
    this.#spinner = fw()?.ruler(ruler, {
      min: limit.min,
      max: limit.max,
      step: limit.step,
      value: 0,
      format: (value) => this.#format(value),
      onPreview: (value) => this.#follow(value),
      onCommit: (value) => this.#settle(value),
    });
    ruler.addEventListener('pointerdown', () => {
      if (!this.#spinner?.resting) this.#setLive(true);
    });

    const unit = def.unit ? make('span', 'fw-unit', def.unit) : '';
    const figure = make('div', '', this.#readout, unit);
    const well = make('div', 'fw-well low-well', make('div', 'fw-label', def.name), figure);
    this.el = make('div', 'ruler-row', bezel('ruler-row__value', well), bezel('ruler-row__ruler', ruler));
  }

  /** Tells nobody. While the user drags the ruler, the ruler stays with the hand. */
  show(value: number): void {
    if (this.#isLive) return;
    const { min, step } = this.#spec.limit;
    this.#current = value;
    this.#spinner?.jumpTo(Math.round((value - min) / step));
    setText(this.#readout, this.#format(value));
  }

  /** The ruler slips out of the hand, without its value being taken. */
  drop(): void {
    if (!this.#isLive) return;
    this.#spinner?.drop();
    this.#setLive(false);
  }

  #format(value: number): string {
    const { def, signed } = this.#spec;
    return signed ? signedAmount(def, value) : value.toFixed(def.decimals);
  }

  #follow(value: number): void {
    const { def, limit } = this.#spec;
    const amount = clampTo(limit, value);
    setText(this.#readout, this.#format(amount));
    if (this.#isLive) this.#handlers.preview(def.key, amount);
  }

  #settle(value: number): void {
    const wasLive = this.#isLive;
    this.#setLive(false);
    if (wasLive || Math.abs(value - this.#current) > 1e-9) this.#apply(value);
  }

  #apply(value: number): void {
    const { def, limit } = this.#spec;
    const amount = clampTo(limit, value);
    if (this.#handlers.commit(def.key, amount)) {
      this.#current = amount;
      complete(this.#readout, 'fw-flash');
    }
    this.show(this.#current);
  }

  #setLive(isLive: boolean): void {
    this.#isLive = isLive;
    this.#readout.classList.toggle('is-live', isLive);
  }
}

/** The value with its sign; what is written as 0 has none. */
export function signedAmount({ decimals }: Pick<AmountDef, 'decimals'>, value: number): string {
  const text = Math.abs(value).toFixed(decimals);
  if (Number(text) === 0) return text;
  return `${value > 0 ? '+' : '-'}${text}`;
}
