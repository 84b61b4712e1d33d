import './keyLayer.css';
import type { TipData } from '#faywick/tips';
import { fw } from '../../faywick/fw';
import { make } from '../../parts/make';

export interface LayerKey {
  /** Asked whenever the timeline has been drawn anew. */
  readonly icon: () => string;
  /** Asked whenever the key's tooltip is about to show. */
  readonly tip: () => TipData;
  readonly finish?: 'danger';
  readonly onPress: (key: HTMLButtonElement) => void;
}

interface ShownKey {
  readonly key: LayerKey;
  readonly element: HTMLButtonElement;
  icon: string;
}

/** Small keys side by side, laid over the timeline's surface. The wheel works over them as it does beside them. */
export class KeyLayer {
  readonly element = make('div', 'timeline-keys');
  readonly #keys: readonly ShownKey[];

  constructor(parent: HTMLElement, surface: HTMLElement, keys: readonly LayerKey[]) {
    const { element } = this;
    element.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        event.stopPropagation();
        surface.dispatchEvent(new WheelEvent(event.type, event));
      },
      { passive: false },
    );
    this.#keys = keys.flatMap((key) => buildKey(key) ?? []);
    element.append(...this.#keys.map((shown) => shown.element));
    parent.append(element);
  }

  /** In the parent's own pixels; without a place the keys are hidden. */
  place(at: { readonly left: number; readonly top: number } | null): void {
    const { element } = this;
    element.hidden = at === null;
    if (!at) return;
    element.style.left = `${at.left}px`;
    element.style.top = `${at.top}px`;
    for (const shown of this.#keys) followState(shown);
  }
}

function buildKey(key: LayerKey): ShownKey | null {
  const kit = fw();
  if (!kit) return null;
  const icon = key.icon();
  const { name, desc } = key.tip();
  const element = kit.iconKey({ icon, name, desc, size: 'sm', finish: key.finish, onPress: key.onPress });
  kit.attachTip(element, key.tip);
  return { key, element, icon };
}

function followState(shown: ShownKey): void {
  const icon = shown.key.icon();
  if (icon === shown.icon) return;
  shown.icon = icon;
  shown.element.innerHTML = fw()?.icon(icon) ?? '';
  shown.element.ariaLabel = shown.key.tip().name;
  fw()?.refreshTip(shown.element);
}
