/*
 * Builds a settings row whose value is picked from a few icons. A pick goes to the caller first
 * and is then confirmed on the row, while a value from outside comes in through `show`, which only
 * changes the pressed key and never calls `onPick`.
 */
import './rows.css';
import { complete, fw } from '../../faywick/fw';
import { make } from '../../parts/make';
import { showPressed } from '../../parts/segSlot';
import type { ChoiceDef } from '../../state/appSettings';
import { attachSegSlider } from '../layout/segSlider';
import { addressKey } from './addressKey';
import { buildRow } from './row';

/** One of a few, each an icon, with what it decides beside it. */
export class ChoiceRow {
  readonly el: HTMLElement;
  readonly #setting = make('div', 'setting-row__choice');

  constructor(def: ChoiceDef, value: string, onPick: (value: string) => void) {
    const key = def.address === undefined ? undefined : addressKey(def.address);
    this.el = buildRow(def, this.#setting, key ? make('div', 'fw-irow', key) : null);
    const choice = fw()?.iconSeg({
      name: def.name,
      value,
      options: def.options,
      onPick: (picked) => {
        onPick(picked);
        complete(this.#setting);
      },
    });
    // Without the toolkit the row keeps its name and help but has no keys, and `show` then finds
    // nothing to press.
    if (!choice) return;
    attachSegSlider(choice);
    this.#setting.append(choice);
  }

  show(value: string): void {
    showPressed(this.#setting, value);
  }
}
