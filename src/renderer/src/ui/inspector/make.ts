/** An element of this class with what belongs in it; text enters as text. */
export function make<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className = '',
  ...content: readonly (Node | string)[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  element.className = className;
  element.append(...content);
  return element;
}

/** A recess in the panel, as data and rulers lie in. */
export function bezel(className: string, ...content: readonly Node[]): HTMLElement {
  return make('div', `fw-bezel ${className}`.trim(), ...content);
}
