import type { UiTarget } from '../state/ports';

const elements = new Map<UiTarget, HTMLElement>();

/** Puts a control under a name, so that an action's answer lands on it. A view built again replaces its own. */
export function registerUi(name: UiTarget, element: HTMLElement): void {
  elements.set(name, element);
}

export function uiEl(name: UiTarget): HTMLElement | null {
  return elements.get(name) ?? null;
}
