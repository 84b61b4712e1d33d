import { writeNumber } from '#faywick/figures';
import type { Spinner } from '#faywick/physics';
import { complete, fw, refuse, status } from '../../faywick/fw';
import { bezel, make, rulerBody } from '../../parts/make';
import { makeTypable } from '../../parts/panel/typable';
import type { ProjectStore } from '../../state/projectStore';
import { numberKey } from './numberKey';

/** What became of an edit: a refusal only when it changed nothing, a note when it did something else than asked. */
export interface Outcome {
  readonly changed: boolean;
  readonly refused?: string;
  readonly note?: string;
}

export interface RulerNumberOptions {
  readonly name: string;
  readonly unit: string;
  /** What typing it does. */
  readonly desc: string;
  readonly min: number;
  readonly max: number;
  readonly start: number;
  readonly step: number;
  /** The ruler begins at 0 and may end before the number does. */
  readonly rulerMax: number;
  readonly format: (value: number) => string;
  /** Frees a number of the ruler's from the errors of its steps. */
  readonly clean: (value: number) => number;
  readonly parse: (text: string) => number;
  /** Why the ruler can't stop at this value, below the smallest. */
  readonly tooLow: (value: string) => string;
  readonly typeHint: string;
  readonly presets: readonly Preset[];
  readonly apply: (value: number) => Outcome;
}

export interface Preset {
  readonly value: number;
  readonly label: string;
  readonly name: string;
  readonly desc: string;
}

const SAME = 1e-6;

/**
 * A number that is set by a ruler, by typing and by keys. Between edits all three show the same value: what an
 * edit would change. The ruler's needle then stands on the detent nearest to it.
 */
export class RulerNumber {
  readonly well: HTMLElement;
  /** Holds the ruler. */
  readonly bezel = bezel('ruler-number__ruler');
  readonly keys: readonly HTMLButtonElement[];
  readonly #options: RulerNumberOptions;
  readonly #readout = make('span', 'fw-readout fw-readout--panel');
  #value: number;
  #isShared = true;
  #step: number;
  #ruler: HTMLElement = make('div');
  #spinner: Spinner | undefined;

  constructor(store: ProjectStore, options: RulerNumberOptions) {
    const { name, desc, unit, presets } = options;
    this.#options = options;
    this.#value = options.start;
    this.#step = options.step;
    const figure = make('div', 'ruler-number__figure', this.#readout, make('span', 'fw-unit', unit));
    this.well = make('div', 'fw-well ruler-number', make('div', 'fw-label', name), figure);
    this.keys = presets.map((preset) => {
      const key = numberKey(preset.label, preset, () => {
        if (key.ariaPressed !== 'true') this.#set(preset.value, this.well, 'fw-drop');
      });
      return key;
    });
    makeTypable(this.#readout, {
      name,
      desc,
      current: () => options.format(this.#value),
      onCommit: (text) => this.#takeTyped(text),
    });
    this.#buildRuler();
    this.show(this.#value);
    let { project } = store;
    store.subscribe(() => {
      if (store.project === project) return;
      project = store.project;
      this.#drop();
    });
  }

  /**
   * Silent, also for a ruler that still runs out: it stops, since its value was meant for what was shown before. Of
   * several clips it is the first one's value, which the others may not share.
   */
  show(value: number, isShared = this.#isShared): void {
    this.#value = value;
    this.#isShared = isShared;
    this.#turnTo(value);
    if (this.#spinner?.resting) this.#readout.classList.remove('is-live');
    if (!this.#isLive()) writeNumber(this.#readout, this.#options.format(value));
    for (const [at, preset] of this.#options.presets.entries()) {
      this.keys[at]?.setAttribute('aria-pressed', String(isShared && isSame(preset.value, value)));
    }
  }

  /** Gives the ruler other detents. */
  setStep(step: number): void {
    if (Math.abs(step - this.#step) < 1e-9) return;
    this.#step = step;
    this.#buildRuler();
    this.show(this.#value);
  }

  #buildRuler(): void {
    const { rulerMax, format, clean } = this.#options;
    this.#ruler = rulerBody();
    this.bezel.replaceChildren(this.#ruler);
    this.#spinner = fw()?.ruler(this.#ruler, {
      min: 0,
      max: rulerMax,
      step: this.#step,
      value: Math.min(rulerMax, this.#value),
      format,
      onPreview: (value) => {
        if (this.#isLive()) writeNumber(this.#readout, format(clean(value)));
      },
      onCommit: (value) => this.#settle(clean(value)),
    });
    this.#ruler.addEventListener('pointerdown', () => {
      if (!this.#spinner?.resting) this.#readout.classList.add('is-live');
    });
  }

  /** Undo, redo and loading put another document in place: what a hand or a run was about to set is not for it. */
  #drop(): void {
    if (this.#spinner?.resting) return;
    this.#spinner?.drop();
    this.show(this.#value);
  }

  #settle(value: number): void {
    const { min, format, tooLow } = this.#options;
    this.#readout.classList.remove('is-live');
    if (value < min) {
      refuse(this.#ruler, tooLow(format(value)));
      this.show(this.#value);
    } else if (isSame(value, this.#value)) {
      this.show(this.#value);
    } else {
      this.#set(value, this.#readout, 'fw-flash');
    }
  }

  #takeTyped(text: string): void {
    const { min, max, parse, typeHint } = this.#options;
    const value = parse(text);
    if (value >= min && value <= max) this.#set(value, this.#readout, 'fw-flash');
    else refuse(this.#readout, typeHint);
  }

  #set(value: number, answering: HTMLElement, animation: 'fw-drop' | 'fw-flash'): void {
    const { changed, refused, note } = this.#options.apply(value);
    // By now the store has had the new value shown. When it kept the old one, that is put back.
    this.show(this.#value);
    if (changed) complete(answering, animation);
    else if (refused) refuse(answering, refused);
    if (changed && note) status(note);
  }

  #turnTo(value: number): void {
    this.#spinner?.jumpTo(Math.round(Math.min(this.#options.rulerMax, Math.max(0, value)) / this.#step));
  }

  #isLive(): boolean {
    return this.#readout.classList.contains('is-live');
  }
}

function isSame(a: number, b: number): boolean {
  return Math.abs(a - b) < SAME;
}
