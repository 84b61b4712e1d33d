/*
 * A button showing one effect's place, name and note, which hands its own element to onPick when
 * clicked and is filled afresh by each show().
 */
import type { FxSlot } from '#shared/types/fx';
import { make, setText } from '../../parts/make';

/** An effect in the list of a track's chain. */
export class FxRow {
  readonly el = make('button', 'fx-row');
  readonly #name = make('span', 'fx-row__name');
  readonly #note = make('span', 'fx-row__note');

  constructor(onPick: (row: HTMLElement) => void) {
    this.el.type = 'button';
    this.el.append(this.#name, this.#note);
    this.el.addEventListener('click', () => onPick(this.el));
  }

  show(
    { plugin, on }: FxSlot,
    place: number,
    note: string,
    { isPicked, isMissing }: { readonly isPicked: boolean; readonly isMissing: boolean },
  ): void {
    // The place counts from 1, as FxChain passes index + 1.
    setText(this.#name, `${place}. ${plugin.name}`);
    setText(this.#note, note);
    // Says which row is picked to assistive technology; the attribute takes text, hence String().
    this.el.ariaPressed = String(isPicked);
    this.el.classList.toggle('is-bypassed', !on);
    this.el.classList.toggle('is-missing', isMissing);
  }
}
