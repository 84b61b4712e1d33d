import { haptic } from './core';
import { sound } from './sounds';

/** Gives the text keys inside the root, also those added later, their press sound. */
export function wireKeys(root: Document | HTMLElement = document): void {
  root.addEventListener('pointerdown', (event) => {
    if (!(event instanceof PointerEvent) || event.altKey || !(event.target instanceof Element)) return;
    const key = event.target.closest('.fw-key');
    if (!key || key.matches(':disabled, [aria-disabled="true"]')) return;
    sound(key.matches('.fw-key--gateway, .fw-key--dark') ? 'heavy' : 'key');
    haptic();
  });
}
