import './rows.css';
import { complete, fw } from '../../faywick/fw';
import { make } from '../../parts/make';
import { showPressed } from '../../parts/segSlot';
import type { ChoiceDef } from '../../state/appSettings';
import { attachSegSlider } from '../layout/segSlider';
import { buildRow } from './row';

/** One of a few, each an icon, with what it decides beside it. */
export class ChoiceRow {
  readonly el: HTMLElement;

  constructor(def: ChoiceDef, value: string, onPick: (value: string) => void) {
    const setting = make('div', 'setting-row__choice');
    this.el = buildRow(def, setting, null);
    const choice = fw()?.iconSeg({
      name: def.name,
      value,
      options: def.options,
      onPick: (picked) => {
        onPick(picked);
        complete(setting);
      },
    });
    if (!choice) return;
    attachSegSlider(choice);
    setting.append(choice);
  }

  show(value: string): void {
    showPressed(this.el, value);
  }
}
