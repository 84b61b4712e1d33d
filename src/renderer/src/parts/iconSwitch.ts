/*
 * Draws a small key from a face and, when `show` gets the next one, touches only the parts that
 * differ. The face shown last is kept as the state to compare with, and the tooltip reads it
 * through a callback.
 */
import type { IconKeyOptions } from '#faywick/iconKey';
import type { TipData } from '#faywick/tips';
import { fw } from '../faywick/fw';
import { make } from './make';

export interface SwitchFace extends TipData {
  readonly icon: string;
  /** Lights the key, as every switch that is on. */
  readonly isOn?: boolean;
}

/** A small key whose icon and tooltip tell the state that it switches. */
export class IconSwitch {
  readonly el: HTMLElement;
  #face: SwitchFace;

  constructor(face: SwitchFace, onPress: (key: HTMLElement) => void, finish?: IconKeyOptions['finish']) {
    this.#face = face;
    this.el = fw()?.iconKey({ ...face, size: 'sm', finish, onPress }) ?? make('span');
    this.#light();
    fw()?.attachTip(this.el, () => this.#face);
  }

  show(face: SwitchFace): void {
    // Taken out before the new face replaces them, or each comparison below would find no
    // difference.
    const { icon, name, isOn } = this.#face;
    this.#face = face;
    if (face.isOn !== isOn) this.#light();
    if (face.icon !== icon) this.el.innerHTML = fw()?.icon(face.icon) ?? '';
    if (face.name === name) return;
    this.el.ariaLabel = face.name;
    fw()?.refreshTip(this.el);
  }

  #light(): void {
    const { isOn } = this.#face;
    // A face without `isOn` sets no `aria-pressed`, so a plain key is not given a pressed state.
    if (isOn !== undefined) this.el.setAttribute('aria-pressed', String(isOn));
  }
}
