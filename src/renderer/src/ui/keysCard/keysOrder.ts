/*
 * Sorts the rows of the keys card by key, or leaves them in the order they came. Each row gets a
 * sort key, compared by group, then main key, then modifiers.
 */
import type { KeyRow } from './keyRows';

/** The order of the jobs, or that of the keys. */
export type KeyOrder = 'task' | 'key';

/**
 * Ctrl and Cmd share a bit, as do Alt and Option, so the order is alike on every platform.
 */
const MOD_BITS: Readonly<Record<string, number>> = { Shift: 1, Ctrl: 2, Cmd: 2, Alt: 4, Option: 4 };
const MOUSE_WORDS = /Drag|Click|Wheel|Drop|Edge|Border/;

interface SortKey {
  readonly group: number;
  readonly main: string;
  readonly modifierCount: number;
  readonly mask: number;
}

/** By key: Space, letters, digits, signs, named keys, the mouse; each key alone first, then with its modifiers. */
export function orderKeyRows(rows: readonly KeyRow[], order: KeyOrder): KeyRow[] {
  if (order === 'task') return [...rows];
  return rows
    .map((row) => ({ row, key: sortKeyOf(row) }))
    .sort((a, b) => compare(a.key, b.key))
    .map(({ row }) => row);
}

/**
 * Shift, Ctrl and Z give the main key 'Z', a count of 2 and the mask 1 | 2 = 3.
 */
function sortKeyOf({ keys }: KeyRow): SortKey {
  const bits = new Set(keys.flatMap((key) => MOD_BITS[key] ?? []));
  const main = keys.filter((key) => !(key in MOD_BITS)).join(' ');
  return {
    group: groupOf(main),
    main: main.toUpperCase(),
    modifierCount: bits.size,
    mask: [...bits].reduce((mask, bit) => mask | bit, 0),
  };
}

function groupOf(main: string): number {
  if (main === 'Space') return 0;
  if (MOUSE_WORDS.test(main)) return 5;
  if (/^[a-z]$/i.test(main)) return 1;
  if (/^\d$/.test(main)) return 2;
  return main.length === 1 ? 3 : 4;
}

function compare(a: SortKey, b: SortKey): number {
  if (a.group !== b.group) return a.group - b.group;
  if (a.main !== b.main) return a.main < b.main ? -1 : 1;
  // The count goes first: Alt alone (mask 4) comes before Shift with Ctrl (mask 3).
  return a.modifierCount - b.modifierCount || a.mask - b.mask;
}
