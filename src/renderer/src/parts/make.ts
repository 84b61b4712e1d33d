import { writeWords } from '#faywick/figures';

/** An element of these classes with what belongs in it; text enters as text. */
export function make<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className = '',
  ...content: readonly (Node | string)[]
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  element.className = className.trim();
  element.append(...content);
  return element;
}

/** Writing the text that is there already would have the page laid out anew. */
export function setText(element: HTMLElement, text: string): void {
  writeWords(element, text);
}

/** A recess in the panel, as data and rulers lie in. */
export function bezel(className: string, ...content: readonly Node[]): HTMLElement {
  return make('div', `fw-bezel ${className}`, ...content);
}

/** A ruler's body with the parts that the kit expects of a view; the kit draws the scale. */
export function rulerBody(): HTMLElement {
  const parts = ['fw-ruler__scale', 'fw-ruler__fade', 'fw-ruler__needle'].map((part) => make('div', part));
  return make('div', 'fw-ruler', ...parts);
}
