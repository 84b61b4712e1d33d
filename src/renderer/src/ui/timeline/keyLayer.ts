import './keyLayer.css';
import { IconSwitch, type SwitchFace } from '../../parts/iconSwitch';
import { make } from '../../parts/make';

export interface LayerKey {
  /** Asked whenever the timeline has been drawn anew. */
  readonly face: () => SwitchFace;
  readonly finish?: 'danger';
  readonly onPress: (key: HTMLElement) => void;
}

/** Small keys side by side, laid over the timeline's surface. The wheel works over them as it does beside them. */
export class KeyLayer {
  readonly element: HTMLElement;
  readonly #keys: readonly { readonly face: LayerKey['face']; readonly key: IconSwitch }[];

  constructor(parent: HTMLElement, surface: HTMLElement, keys: readonly LayerKey[]) {
    this.#keys = keys.map(({ face, finish, onPress }) => ({
      face,
      key: new IconSwitch(face(), onPress, finish),
    }));
    this.element = make('div', 'timeline-keys', ...this.#keys.map(({ key }) => key.el));
    this.element.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        event.stopPropagation();
        surface.dispatchEvent(new WheelEvent(event.type, event));
      },
      { passive: false },
    );
    parent.append(this.element);
  }

  /** In the parent's own pixels; without a place the keys are hidden. */
  place(at: { readonly left: number; readonly top: number } | null): void {
    const { element } = this;
    element.hidden = at === null;
    if (!at) return;
    element.style.left = `${at.left}px`;
    element.style.top = `${at.top}px`;
    for (const { face, key } of this.#keys) key.show(face());
  }
}
