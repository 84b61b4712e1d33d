import type { IconOption } from '#faywick/iconDropdown';
import { fw } from '../faywick/fw';

/** A choice of icons that follows a value. Showing one is silent; only the user picks. */
export class SegSlot<V extends string> {
  readonly el = document.createElement('div');
  readonly #make: () => HTMLElement | undefined;

  constructor(
    name: string,
    options: readonly IconOption<V>[],
    onPick: (value: V, key: HTMLButtonElement) => void,
  ) {
    const [first] = options;
    this.#make = () =>
      first &&
      fw()?.iconSeg({
        name,
        value: first.value,
        options,
        onPick: (picked, _option, key) => onPick(picked, key),
      });
  }

  /** Nothing stands for no single value. */
  show(value: V | null): void {
    if (!this.el.firstChild) this.el.append(this.#make() ?? '');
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
