import { expect, test } from 'vitest';
import { fieldTextsOf, recordFrom, TextPile } from '#window/state/textPile';

test('every version comes back as it was, whatever changed between them', () => {
  const versions = [
    { name: 'a', clips: [1, 2, 3], tint: { on: true } },
    { name: 'a', clips: [1, 2, 3, 3, 3], tint: { on: true } },
    { name: 'a', clips: [3, 3] },
    { clips: [3, 3], name: '\u{1f600}' },
    { clips: [3, 3], name: '\u{1f601}\ud83d' },
    { clips: [], name: '' },
  ];
  const pile = new TextPile();
  for (const version of versions) pile.push(fieldTextsOf(version));
  const popped = versions.map(() => JSON.stringify(recordFrom(pile.pop() ?? new Map())));
  expect(popped).toEqual(versions.map((version) => JSON.stringify(version)).reverse());
  expect([pile.length, pile.pop()]).toEqual([0, null]);
});
