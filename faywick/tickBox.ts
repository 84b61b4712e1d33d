/*
 * Turns an element into a checkbox whose state lives in `aria-checked` alone; a click flips it,
 * then sounds and reports it.
 */
import { sound } from './sounds';

const BOX =
  '<span class="fw-tick__box"><svg viewBox="0 0 12 12" aria-hidden="true"><path d="M2 6.5 4.8 9.2 10 3.2"/></svg></span>';

export function tickBox(
  element: HTMLElement,
  onToggle?: (isOn: boolean, element: HTMLElement) => void,
): void {
  if (!element.querySelector(':scope > .fw-tick__box')) element.insertAdjacentHTML('afterbegin', BOX);
  element.setAttribute('role', 'checkbox');
  if (!element.hasAttribute('aria-checked')) element.setAttribute('aria-checked', 'false');
  element.addEventListener('click', () => {
    // Anything but `true` counts as off: from `mixed` a click leads to `true`.
    const isOn = element.getAttribute('aria-checked') !== 'true';
    element.setAttribute('aria-checked', String(isOn));
    sound('detent');
    onToggle?.(isOn, element);
  });
}
