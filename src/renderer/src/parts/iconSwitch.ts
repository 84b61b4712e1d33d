import type { IconKeyOptions } from '#faywick/iconKey';
import type { TipData } from '#faywick/tips';
import { fw } from '../faywick/fw';
import { make } from './make';

export interface SwitchFace extends TipData {
  readonly icon: string;
}

/** A small key whose icon and tooltip tell the state that it switches. */
export class IconSwitch {
  readonly el: HTMLElement;
  #face: SwitchFace;

  constructor(face: SwitchFace, onPress: (key: HTMLElement) => void, finish?: IconKeyOptions['finish']) {
    this.#face = face;
    this.el = fw()?.iconKey({ ...face, size: 'sm', finish, onPress }) ?? make('span');
    fw()?.attachTip(this.el, () => this.#face);
  }

  show(face: SwitchFace): void {
    const { icon, name } = this.#face;
    this.#face = face;
    if (face.icon !== icon) this.el.innerHTML = fw()?.icon(face.icon) ?? '';
    if (face.name === name) return;
    this.el.ariaLabel = face.name;
    fw()?.refreshTip(this.el);
  }
}
