import { div, make } from './html';

/**
 * Columns of a table of states. Whoever takes the picture puts the browser's own hover, press and focus on the
 * elements that ask for them in `data-state`; on the open page they answer to the hand as everywhere.
 */
export const STATES = ['Rest', 'Hover', 'Pressed', 'Focus', 'Disabled', 'Refused'] as const;

export interface StateRow {
  readonly name: string;
  /** A key for each of these. */
  readonly keys: readonly (() => HTMLElement)[];
}

export function stateTable(rows: readonly StateRow[]): HTMLElement {
  const groups = rows[0]?.keys.length ?? 0;
  const heads = Array.from({ length: groups }, () => STATES.map((state) => div('fw-note', state))).flat();
  const table = div('states', div(''), ...heads);
  table.style.setProperty('--columns', String(heads.length));
  for (const { name, keys } of rows) {
    table.append(div('states__name', name));
    for (const key of keys) table.append(...STATES.map((state) => inState(key(), state)));
  }
  return table;
}

function inState(element: HTMLElement, state: (typeof STATES)[number]): HTMLElement {
  if (state === 'Disabled') element.setAttribute('disabled', '');
  else if (state !== 'Rest') element.dataset.state = state.toLowerCase();
  return make('div', 'states__cell', {}, element);
}
