/*
 * Pushes the field texts of a run of awkwardly different records onto a pile, then pops them
 * newest first and rebuilds each record from the one built just before it. The comparison is by
 * JSON text, so the order of the fields counts as well as their values.
 */
import { expect, test } from 'vitest';
import { fieldTextsOf, recordFrom, TextPile } from '#window/state/textPile';

test('every version comes back as it was, whatever changed between them', () => {
  // The two emoji share their first UTF-16 unit, so a difference taken unit by unit would split a
  // pair.
  const versions = [
    { name: 'a', clips: [1, 2, 3], tint: { on: true } },
    { name: 'a', clips: [1, 2, 3, 3, 3], tint: { on: true } },
    { name: 'a', clips: [3, 3] },
    { clips: [3, 3], name: '\u{1f600}' },
    { clips: [3, 3], name: '\u{1f601}\ud83d' },
    { clips: [], name: '' },
    { clips: null, name: ['b', 'a', 'c'] },
    { clips: [{ id: 1 }, { id: 2, x: 5 }, { id: 3 }], name: ['c', 'a'] },
    { clips: [{ id: 2, x: 6 }, { id: 3 }, { id: 1 }, { id: 4 }], name: ['a'] },
    { clips: [{ id: 3 }, { id: 3 }, { id: 3 }], name: ['a'] },
    { clips: [{ id: 1 }, { id: 3 }], name: ['a'] },
  ];
  const pile = new TextPile();
  for (const version of versions) pile.push(fieldTextsOf(version));
  // The first rebuild starts from a record that was never pushed and shares one clip with the
  // newest version.
  let current: object = { clips: [{ id: 3 }] };
  for (const version of versions.toReversed()) {
    current = recordFrom(pile.pop() ?? new Map(), fieldTextsOf(current), current) as typeof version;
    expect(JSON.stringify(current)).toBe(JSON.stringify(version));
    const { clips } = current as typeof version;
    // Else a change of one would change the other.
    const records = clips?.filter((clip) => typeof clip === 'object') ?? [];
    expect(new Set(records).size).toBe(records.length);
  }
  expect([pile.length, pile.pop()]).toEqual([0, null]);
});
