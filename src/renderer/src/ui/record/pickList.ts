/*
 * Builds a labelled list of buttons with one shown as picked, and the two kinds of button that go
 * into it: a screen's tile and a device's row. The list does not give out its pick: whoever makes
 * it keeps the value from the callback. A click marks the item first and calls back after that.
 */
import type { CaptureSource } from '#shared/types/capture';
import { complete } from '../../faywick/fw';
import { make } from '../../parts/make';

/** A labelled list of which one is picked. */
export class PickList<Item> {
  readonly el: HTMLElement;
  readonly isEmpty: boolean;
  readonly #keys: ReadonlyMap<Item, HTMLButtonElement>;

  constructor(
    label: string,
    items: readonly Item[],
    build: (item: Item) => HTMLButtonElement,
    onPick: (item: Item) => void,
  ) {
    this.isEmpty = items.length === 0;
    // Items are told apart by identity, so `mark` needs an object from this very list; a copy, or
    // undefined, leaves no button pressed.
    this.#keys = new Map(items.map((item) => [item, build(item)]));
    for (const [item, key] of this.#keys) {
      key.type = 'button';
      key.addEventListener('click', () => {
        this.mark(item);
        onPick(item);
        complete(key, 'fw-pop');
      });
    }
    const list = make('div', 'capture-list', ...this.#keys.values());
    this.el = make('section', 'capture-section', make('h3', 'fw-label', label), list);
  }

  /** Shows another one as picked. */
  mark(picked: Item | undefined): void {
    for (const [item, key] of this.#keys) key.setAttribute('aria-pressed', String(item === picked));
  }
}

export function screenTile({ name, thumbnailDataUrl }: CaptureSource): HTMLButtonElement {
  const frame = make('span', 'capture-tile__frame');
  // Without a thumbnail the tile keeps its empty frame.
  if (thumbnailDataUrl) {
    const picture = make('img');
    Object.assign(picture, { src: thumbnailDataUrl, alt: '', draggable: false });
    frame.append(picture);
  }
  return make('button', 'fw-key capture-tile', frame, make('span', '', name));
}

/** A device without a name is called by what it is. */
export function deviceRow(kindName: string): (device: MediaDeviceInfo) => HTMLButtonElement {
  return ({ label }) => make('button', 'fw-key fw-key--small capture-device', label || kindName);
}
