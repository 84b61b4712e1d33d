/*
 * Exercises the commands that key a selected picture: colour, mode, amounts, on and off, delete.
 * Each test starts from an editor holding one inserted movie and hands the store and the selected
 * ids to the commands. Their boolean results tell whether something changed, and undo and redo
 * then show which calls left a step in the history.
 */
import { expect, test } from 'vitest';
import { activeKey } from '#shared/key/activeKey';
import {
  commitKeyAmount,
  deleteKey,
  pickKeyColor,
  previewKeyAmount,
  switchKey,
  switchKeyMode,
} from '#window/state/ops/picture/keyCommands';
import { newEditor } from '../support/editor';

/**
 * The ids are taken right after the insert, while picture and sound are both selected. The key is
 * a function because edits and undo change it, so it has to be read afresh.
 */
function keyedMovie() {
  const editor = newEditor();
  const id = editor.insert('movie', 10);
  const ids = editor.store.selectedClipIds;
  return { editor, store: editor.store, id, ids, key: () => editor.clip(id).key };
}

test('a picked colour keys the picture, not the sound that is linked to it', () => {
  const { editor, store, ids, key } = keyedMovie();
  expect(ids).toHaveLength(2);
  // Colours are stored in lower case, so the second pick is the same colour and changes nothing.
  expect([pickKeyColor(store, ids, '#11AA33'), pickKeyColor(store, ids, '#11aa33')]).toEqual([true, false]);
  expect(key()?.color).toBe('#11aa33');
  expect(store.project.clips.filter((clip) => clip.key)).toHaveLength(1);
  expect(pickKeyColor(store, ids, 'green')).toBe(false);
  // One undo removes the key, which shows that the repeated pick and the unreadable 'green' left
  // no step of their own.
  editor.undo();
  expect(key()).toBeUndefined();
});

test('a picked black keys by brightness until the mode is changed back', () => {
  const { editor, store, ids, key } = keyedMovie();
  pickKeyColor(store, ids, '#010101');
  expect(key()).toMatchObject({ mode: 'luma', tolerance: 3, softness: 3, core: 20 });
  pickKeyColor(store, ids, '#10c040');
  expect([key()?.mode, switchKeyMode(store, ids, 'luma')]).toEqual(['luma', false]);
  expect(switchKeyMode(store, ids, 'chroma')).toBe(true);
  expect(key()).toMatchObject({ tolerance: 40, softness: 20, color: '#10c040' });
  // Chroma is stored as the absence of a mode, so switching back must remove the member.
  expect(key()).not.toHaveProperty('mode');
  editor.undo();
  expect(key()?.mode).toBe('luma');
});

test('a drag of a ruler is one step, and none when it ends where it began', () => {
  const { editor, store, ids, key } = keyedMovie();
  for (const value of [50, 60]) previewKeyAmount(store, ids, 'tolerance', value);
  expect(commitKeyAmount(store, ids, 'tolerance', 65)).toBe(true);
  editor.undo();
  // The first preview made the key, so undoing the whole drag takes the key away too, not just the
  // amount.
  expect(key()).toBeUndefined();
  editor.redo();
  expect(key()?.tolerance).toBe(65);
  previewKeyAmount(store, ids, 'choke', 12);
  expect(commitKeyAmount(store, ids, 'choke', 0)).toBe(false);
  // 99.4 is stored as 60, while a tolerance of 250 ends at 100 in the next test: the amounts have
  // different ceilings.
  expect(commitKeyAmount(store, ids, 'core', 99.4)).toBe(true);
  expect(key()?.core).toBe(60);
});

test('a key that is off keeps its settings, and any edit switches it on', () => {
  const { store, ids, key } = keyedMovie();
  commitKeyAmount(store, ids, 'tolerance', 250);
  expect([switchKey(store, ids, false), switchKey(store, ids, false)]).toEqual([true, false]);
  expect([key()?.tolerance, activeKey(key())]).toEqual([100, null]);
  commitKeyAmount(store, ids, 'spill', 20);
  expect(key()?.enabled).toBe(true);
  // The calls run from left to right: the second delete finds no key, and switching off a missing
  // key does not create one.
  expect([deleteKey(store, ids), deleteKey(store, ids), switchKey(store, ids, false)]).toEqual([
    true,
    false,
    false,
  ]);
  switchKey(store, ids, true);
  expect(key()?.color).toBe('#00b140');
});

test('clips that were cut from one are keyed each by itself', () => {
  const { editor, store, id, ids } = keyedMovie();
  switchKey(store, ids, true);
  editor.playhead(5);
  editor.cut();
  commitKeyAmount(store, [id], 'softness', 70);
  // The flatMap skips clips without a key. The piece that was not named keeps the softness of 20
  // it had before the cut.
  const softness = store.project.clips.flatMap((clip) => clip.key?.softness ?? []);
  expect(softness.toSorted()).toEqual([20, 70]);
});
