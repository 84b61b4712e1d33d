import './columnStack.css';

/** Parts one under the other, each as wide as it is; those that are hidden take no room. */
export function columnStack(extraClass: string, ...parts: readonly HTMLElement[]): HTMLElement {
  return block(`column-stack ${extraClass}`.trim(), parts);
}

/** How a clip moves: its place beside its size, and its speed under both. */
export function motionBlock(position: HTMLElement, scale: HTMLElement, speed: HTMLElement): HTMLElement {
  position.classList.add('motion-block__position');
  scale.classList.add('motion-block__scale');
  return block('motion-block', [block('motion-block__row', [position, scale]), speed]);
}

function block(className: string, parts: readonly HTMLElement[]): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  element.append(...parts);
  return element;
}
