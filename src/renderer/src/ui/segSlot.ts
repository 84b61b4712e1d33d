import type { IconOption } from '#faywick/iconDropdown';
import { fw } from '../faywick/fw';

/** A choice of icons that follows a value. Showing one is silent; only the user picks. */
export class SegSlot<V extends string> {
  readonly el = document.createElement('div');
  readonly #make: (value: V) => HTMLElement | undefined;

  constructor(
    name: string,
    options: readonly IconOption<V>[],
    onPick: (value: V, key: HTMLButtonElement) => void,
  ) {
    this.#make = (value) =>
      fw()?.iconSeg({ name, value, options, onPick: (picked, _option, key) => onPick(picked, key) });
  }

  show(value: V): void {
    if (!this.el.firstChild) this.el.append(this.#make(value) ?? '');
    showPressed(this.el, value);
  }
}

/** Presses the key of this value among its neighbours, or none. */
export function showPressed(keys: HTMLElement, value: string | null): void {
  for (const key of keys.querySelectorAll('button')) {
    const isPressed = String(key.dataset.value === value);
    if (key.getAttribute('aria-pressed') !== isPressed) key.setAttribute('aria-pressed', isPressed);
  }
}
