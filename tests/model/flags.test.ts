/*
 * Checks how flags are placed, how the area between two of them plays, and how it is cut out of
 * the timeline. The first two tests feed tables to pure functions; the rest drive a test editor,
 * where flags and ghost live in the store's view and the clock does the playing. Two flags have to
 * be down before an area can be deleted, and the flags are gone once the deletion succeeds.
 */
import { expect, test } from 'vitest';
import {
  addAnotherFlag,
  addFlag,
  clearFlags,
  deleteFlagged,
  dropFirstFlag,
  flagPlayWindow,
  playFlagged,
} from '#window/state/ops/marks/flags';
import { newEditor } from '../support/editor';

/**
 * A ghost has to carry a mask; the tests look at the ghost's time and not at its picture.
 */
const MASK = { width: 1, height: 1, data: new Uint8Array(1) };

test('a third flag replaces the nearer of two', () => {
  // Each row holds the flags before, the new time and the flags after, in order of time. Half a
  // frame, about 0.017 s, counts as the same place, so 2.01 adds nothing to 2. At 3.5, equally far
  // from 2 and 5, the earlier flag is the one replaced.
  const cases: [number[], number, number[]][] = [
    [[], 2, [2]],
    [[2], 5, [2, 5]],
    [[2], 2.01, [2]],
    [[2, 5], 4.5, [2, 4.5]],
    [[2, 5], 1, [1, 5]],
    [[2, 5], 5.01, [2, 5]],
    [[2, 5], 3.5, [3.5, 5]],
  ];
  for (const [flags, atSec, after] of cases) expect(addFlag(flags, atSec, 0.5 / 30)).toEqual(after);
});

test('a flagged area plays with as much around it as the timeline shows', () => {
  // Each row holds the visible range and the span played for an area from 10 to 20 s. Up to 3 s
  // are added on a side. With 1.5 s in view after the area 1 s is played, with 0.5 s the whole
  // 0.5, and a view inside the area adds nothing.
  const cases: [[number, number], [number, number]][] = [
    [
      [8, 30],
      [8, 23],
    ],
    [
      [0, 21.5],
      [7, 21],
    ],
    [
      [0, 20.5],
      [7, 20.5],
    ],
    [
      [12, 15],
      [10, 20],
    ],
  ];
  for (const [[startSec, endSec], [from, to]] of cases) {
    const played = flagPlayWindow({ startSec: 10, endSec: 20 }, { startSec, endSec });
    expect(played).toEqual({ startSec: from, stopSec: to });
  }
});

test('two flags mark an area, which plays, pauses and is cut out of the edit', () => {
  const edit = newEditor();
  const { store, timeline, clock } = edit;
  edit.insert('movie', 20);
  // Off the frame grid: 5.0137 * 30 is about 150.4, so the flag lands on frame 150, which is 5 s.
  store.playheadSec = 5.0137;
  dropFirstFlag(store);
  edit.playhead(8);
  addAnotherFlag(store, timeline);
  addAnotherFlag(store, timeline);
  expect(edit.said()).toEqual([
    'Flag down. Shift+F at the other end flags the area; Esc removes it.',
    'Flagged 3.00 s. Space plays it; Alt+X deletes it and closes the gap; Esc removes the flags.',
    'Flag: there is already a flag at the playhead. Move the playhead first.',
  ]);
  playFlagged(store, timeline, clock);
  // Playing starts 3 s before the flag at 5. The same command then pauses.
  expect([clock.isPlaying, store.playheadSec]).toEqual([true, 2]);
  playFlagged(store, timeline, clock);
  expect(clock.isPlaying).toBe(false);

  // The ghost lies after the area, so it must move back by the 3 s that are removed, from 10 to 7.
  store.changeView({ ghost: { atSec: 10, mask: MASK } });
  deleteFlagged(store, timeline, clock);
  expect(edit.layout('v1')).toBe('0-5 5-17');
  expect([store.playheadSec, store.view.ghost?.atSec, store.view.flags]).toEqual([5, 7, []]);
  expect(edit.said()).toEqual(['Deleted 3.00 s (2 pieces) and closed the gap.']);
});

test('the ghost stands in for the first flag', () => {
  const edit = newEditor();
  const { store, timeline } = edit;
  store.changeView({ ghost: { atSec: 3, mask: MASK } });
  edit.playhead(3);
  addAnotherFlag(store, timeline);
  expect(edit.said()).toEqual(['Flag: there is already a flag at the playhead. Move the playhead first.']);
  // The view has no flags yet. The second flag turns the ghost's time into a real first one, which
  // gives 3 and 7.
  edit.playhead(7);
  addAnotherFlag(store, timeline);
  expect(store.view.flags).toEqual([3, 7]);
  clearFlags(store);
  expect(store.view.flags).toEqual([]);
});

test('an area is only deleted when there is one, with something in or after it', () => {
  const edit = newEditor();
  const { store, timeline, clock } = edit;
  edit.insert('film', 2, 0);
  store.changeView({ flags: [3] });
  deleteFlagged(store, timeline, clock);
  // The later flag comes first here. A refused delete must leave the flags as they are, order
  // included.
  store.changeView({ flags: [5, 3] });
  deleteFlagged(store, timeline, clock);
  expect(store.view.flags).toEqual([5, 3]);
  expect(edit.said()).toEqual([
    'Delete flagged area: drop two flags first (F, then Shift+F).',
    'Delete flagged area: nothing on an unlocked track is there or after it.',
  ]);
  // The area from 3 to 5 s is empty, but now a clip follows it. Deleting closes the 2 s, and the
  // clip moves from 6 to 4.
  edit.insert('film', 2, 6);
  deleteFlagged(store, timeline, clock);
  expect(edit.layout('v1')).toBe('0-2 4-6');
});
