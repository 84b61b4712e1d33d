import './swatchRow.css';
import { complete, fw } from '../faywick/fw';
import { make } from './make';

export interface SwatchRowOptions {
  readonly name: string;
  /** What gets the colour, as in "Make the words this colour." */
  readonly what: string;
  /** Each as "#rrggbb". */
  readonly colors: readonly string[];
  /** A first key that stands for no colour. */
  readonly none?: { readonly icon: string; readonly name: string; readonly desc: string };
  /** What a colour's key says of itself, and with null that of the user's own; by default `name` and `what` tell. */
  readonly tipOf?: (color: string | null) => { readonly name: string; readonly desc: string };
  readonly onPick: (color: string | null) => void;
}

const FIRST_OWN_COLOR = '#ff8800';

/** A choice of colours, the last of which is the user's own. Showing one is silent; only the user picks. */
export class SwatchRow {
  readonly el: HTMLElement;
  readonly #keys: readonly { readonly color: string | null; readonly key: HTMLElement }[];
  readonly #own: HTMLInputElement;

  constructor(options: SwatchRowOptions) {
    const { colors, none, tipOf = tipsFor(options), onPick } = options;
    const pick = (color: string | null, key: HTMLElement) => {
      this.show(color);
      onPick(color);
      complete(key, 'fw-pop');
    };
    const keyOf = (color: string | null, icon: string, tip: { name: string; desc: string }) => {
      const key = fw()?.iconKey({ ...tip, icon, size: 'sm', onPress: (pressed) => pick(color, pressed) });
      return key ? [{ color, key }] : [];
    };
    this.#keys = [
      ...(none ? keyOf(null, none.icon, none) : []),
      ...colors.flatMap((color) => {
        const keys = keyOf(color, 'swatch', tipOf(color));
        for (const { key } of keys) key.style.setProperty('--swatch', color);
        return keys;
      }),
    ];
    this.#own = make('input', 'fw-ikey fw-ikey--sm own-swatch');
    this.#own.type = 'color';
    this.#own.value = FIRST_OWN_COLOR;
    fw()?.attachTip(this.#own, tipOf(null));
    // Heard when the colour is chosen, not while the picker is open.
    this.#own.addEventListener('change', () => {
      pick(this.#own.value, this.#own);
      // Hotkeys leave a field alone that has the focus. Whoever came by the keyboard goes on from here.
      if (!this.#own.matches(':focus-visible')) this.#own.blur();
    });
    this.el = make('div', 'fw-irow', ...this.#keys.map(({ key }) => key), this.#own);
  }

  /** Null stands for no colour. */
  show(color: string | null): void {
    const shown = color?.toLowerCase() ?? null;
    let isOwn = shown !== null;
    for (const one of this.#keys) {
      const isPressed = (one.color?.toLowerCase() ?? null) === shown;
      one.key.setAttribute('aria-pressed', String(isPressed));
      if (isPressed) isOwn = false;
    }
    this.#own.setAttribute('aria-pressed', String(isOwn));
    if (isOwn && shown) this.#own.value = shown;
  }
}

function tipsFor({ name, what }: SwatchRowOptions): NonNullable<SwatchRowOptions['tipOf']> {
  return (color) =>
    color === null
      ? { name: `${name}: Any Colour`, desc: `Pick a colour of your own for ${what}.` }
      : { name: `${name}: ${color}`, desc: `Make ${what} this colour.` };
}
