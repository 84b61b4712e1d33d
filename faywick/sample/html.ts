type Child = Node | string;

/** An element with its classes, attributes and children. */
export function make(
  tag: string,
  className = '',
  attributes: Record<string, string> = {},
  ...children: readonly Child[]
): HTMLElement {
  const element = document.createElement(tag);
  if (className) element.className = className;
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  element.append(...children);
  return element;
}

export function div(className: string, ...children: readonly Child[]): HTMLElement {
  return make('div', className, {}, ...children);
}

/** A part of the page under its heading. */
export function section(title: string, ...children: readonly Child[]): HTMLElement {
  return make('section', 'fw-col', {}, make('h2', 'fw-h', {}, title), ...children);
}

/** Something with a note below. */
export function noted(note: string, ...children: readonly Child[]): HTMLElement {
  return div('noted', ...children, div('fw-note', note));
}

/** An element from the kit's own markup. */
export function fromMarkup(markup: string): Element {
  const template = document.createElement('template');
  template.innerHTML = markup;
  const element = template.content.firstElementChild;
  if (!element) throw new Error('The markup holds no element.');
  return element;
}

/** Leaves a trace of what a control told, for whoever reads the page. */
export function note(element: HTMLElement, name: 'preview' | 'committed', value: number): void {
  const before = name === 'committed' ? `${element.dataset[name] ?? ''} ` : '';
  element.dataset[name] = (before + value).trim();
}
