import './columnStack.css';
import { make } from '../../parts/make';

/** Parts one under the other, each as wide as it is; those that are hidden take no room. */
export function columnStack(extraClass: string, ...parts: readonly HTMLElement[]): HTMLElement {
  return make('div', `column-stack ${extraClass}`, ...parts);
}

/** How a clip moves: its place beside its size, and its speed under both. */
export function motionBlock(position: HTMLElement, scale: HTMLElement, speed: HTMLElement): HTMLElement {
  position.classList.add('motion-block__position');
  scale.classList.add('motion-block__scale');
  return make('div', 'motion-block', make('div', 'motion-block__row', position, scale), speed);
}
