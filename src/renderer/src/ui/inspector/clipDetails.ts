/*
 * Shows facts about the selection as rows of a name and a value. The rows are built once, in the
 * order of `FACTS`; `show` only fills or hides them.
 */
import { fw } from '../../faywick/fw';
import { bezel, make, setText } from '../../parts/make';
import { type ClipFacts, FACTS, type Fact } from './clipFacts';

/** Figures and their units get the numeral face, words never do. */
const FIGURES: ReadonlySet<Fact> = new Set([
  ...(['Start', 'End', 'Length', 'Source In', 'Source Out', 'Volume', 'Media'] as const),
]);

/** A well of facts about what is selected. */
export class ClipDetails {
  readonly el: HTMLElement;
  readonly #rows: readonly { readonly fact: Fact; readonly row: HTMLElement; readonly value: HTMLElement }[];
  #filePath = '';

  constructor() {
    this.#rows = FACTS.map((fact) => {
      const value = make(
        'span',
        FIGURES.has(fact) ? 'clip-fact__value clip-fact__value--figure' : 'clip-fact__value',
      );
      if (fact === 'File') {
        // A function, because the path is not known yet when the tip is attached; `show` sets it
        // later.
        fw()?.attachTip(value, () => ({ name: 'Source file', desc: this.#filePath || 'No file.' }));
      }
      return { fact, value, row: make('div', 'clip-fact', make('span', 'clip-fact__name', fact), value) };
    });
    this.el = bezel('', make('div', 'fw-well clip-facts', ...this.#rows.map(({ row }) => row)));
  }

  show(facts: ClipFacts, filePath: string): void {
    this.#filePath = filePath;
    for (const { fact, row, value } of this.#rows) {
      const text = facts[fact] ?? '';
      // A fact that is absent hides its row, so the volume of a sound clip does not linger when a
      // picture clip is shown next.
      row.hidden = text === '';
      setText(value, text);
    }
  }
}
