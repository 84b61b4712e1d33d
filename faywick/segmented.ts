import { sound } from './sounds';

const SLIDE_MS = 160;

/** One of several: a click on a button inside the element, also one added later, picks it. */
export function segmented(
  element: HTMLElement,
  onPick?: (value: string, button: HTMLButtonElement) => void,
): void {
  element.addEventListener('click', ({ target }) => {
    const button = target instanceof Element ? target.closest('button') : null;
    if (!button || !element.contains(button) || isPicked(button)) return;
    const buttons = [...element.querySelectorAll('button')];
    const before = buttons.find(isPicked);
    for (const other of buttons) other.setAttribute('aria-pressed', String(other === button));
    if (before) slidePlate(before, button);
    sound('detent');
    onPick?.(button.dataset.value ?? '', button);
  });
}

function isPicked(button: Element): boolean {
  return button.getAttribute('aria-pressed') === 'true';
}

/** The raised plate of the picked button comes from where it was. */
function slidePlate(from: HTMLElement, to: HTMLElement): void {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const left = from.offsetLeft - to.offsetLeft;
  const right = to.offsetWidth - from.offsetWidth - left;
  to.animate(
    { left: [`${left}px`, '0px'], right: [`${right}px`, '0px'] },
    { duration: SLIDE_MS, easing: 'cubic-bezier(0.2, 0.8, 0.3, 1)', pseudoElement: '::before' },
  );
}
