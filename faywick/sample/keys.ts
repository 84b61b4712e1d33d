/*
 * Builds the two sections of keys, each as a table with a row for every kind of key. The rows are
 * plain data; they are turned into functions that make a key, and `stateTable` gets these
 * functions rather than elements. `textKey` is also used on its own, for the key grid here and by
 * bodies.ts.
 */
import { iconKey } from '../iconKey';
import { div, make, noted, section } from './html';
import { type StateRow, stateTable } from './states';

interface IconRow {
  readonly name: string;
  readonly drawing: string;
  readonly finish?: 'gateway' | 'danger' | 'flat';
  /**
   * Left out, the key is no switch at all; `false` makes a switch that is off.
   */
  readonly pressed?: boolean;
}

const ICON_ROWS: readonly IconRow[] = [
  { name: 'Key', drawing: 'cut' },
  { name: 'Switch, off', drawing: 'snap', pressed: false },
  { name: 'Switch, on', drawing: 'snap', pressed: true },
  { name: 'Gateway', drawing: 'bring', finish: 'gateway' },
  { name: 'Danger', drawing: 'bin', finish: 'danger' },
  { name: 'Flat', drawing: 'settings', finish: 'flat' },
];

const TEXT_ROWS = [
  { name: 'Key', word: 'Take', className: '' },
  { name: 'Small', word: 'Cancel', className: 'fw-key--small' },
  { name: 'Picked', word: '5x', className: 'fw-key--small fw-key--number', pressed: 'true' },
  { name: 'Gateway', word: 'Export...', className: 'fw-key--small fw-key--gateway' },
  { name: 'Danger', word: 'Delete', className: 'fw-key--small fw-key--danger' },
];

export function iconKeys(): HTMLElement {
  const rows = ICON_ROWS.map(({ name, drawing, finish, pressed }): StateRow => {
    // The first call fixes the size, the second makes the key. An element can stand in one place
    // only, so each place in a table needs a call of its own.
    const key = (size?: 'sm') => () =>
      iconKey({
        name,
        icon: drawing,
        size,
        finish,
        toggle: pressed !== undefined,
        pressed: pressed === true,
      });
    return { name, keys: [key(), key('sm')] };
  });
  return section('Icon keys, 34 and 28 px', stateTable(rows));
}

export function textKeys(): HTMLElement {
  const rows = TEXT_ROWS.map(({ name, word, className, pressed }): StateRow => {
    return { name, keys: [() => textKey(word, className, pressed)] };
  });
  const grid = div('fw-keygrid', textKey('1'), textKey('2', '', 'true'), textKey('Span', 'fw-span2'));
  grid.style.width = '300px';
  return section('Text keys, 52 and 34 px', stateTable(rows), noted('Key grid, four equal columns', grid));
}

export function textKey(word: string, className = '', pressed?: string): HTMLElement {
  // Without `pressed` the attribute is left out altogether. The test is on a string, so the word
  // 'false' would be written out as `aria-pressed="false"`.
  const attributes = { type: 'button', ...(pressed ? { 'aria-pressed': pressed } : {}) };
  return make('button', `fw-key ${className}`.trim(), attributes, word);
}
