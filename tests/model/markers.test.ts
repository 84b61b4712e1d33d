/*
 * Tests the marker commands on an editor's store and the search for neighbouring markers on its
 * project. Markers are made by moving the playhead and toggling, and are then read back from the
 * project. The length of the undo stack shows which calls counted as an edit.
 */
import { expect, test } from 'vitest';
import {
  clearMarkers,
  nextMarkerAfter,
  prevMarkerBefore,
  removeMarkerById,
  renameMarkerById,
  toggleMarkerAtPlayhead,
} from '#window/state/ops/marks/markers';
import { newEditor } from '../support/editor';

function editorWithMarkers(...secs: number[]) {
  const edit = newEditor();
  const toggleAt = (sec: number) => {
    // The toggle takes its time from the playhead, which therefore has to be moved first.
    edit.playhead(sec);
    return toggleMarkerAtPlayhead(edit.store);
  };
  for (const sec of secs) toggleAt(sec);
  const markers = () => edit.store.project.markers;
  return { edit, toggleAt, markers, times: () => markers().map(({ atSec }) => atSec) };
}

test('markers stand in the order of time, and a second press on the same frame takes one away', () => {
  const { edit, toggleAt, times } = editorWithMarkers(5, 2);
  expect(times()).toEqual([2, 5]);
  expect([toggleAt(5.01), times()]).toEqual(['removed', [2]]);
  edit.store.undo();
  expect(times()).toEqual([2, 5]);
});

test('a jump goes past the marker under the playhead', () => {
  const { project } = editorWithMarkers(1, 3, 6).edit.store;
  // The last argument is a tolerance in seconds: from 3 the marker at 3 itself is skipped, which
  // leaves 1 and 6.
  const around = (sec: number) => [prevMarkerBefore(project, sec, 0.01), nextMarkerAfter(project, sec, 0.01)];
  expect([0.5, 3, 7].map(around)).toEqual([
    [null, 1],
    [1, 6],
    [6, null],
  ]);
});

test('a name is tidied, and what changes nothing leaves no undo step', () => {
  const { edit, markers } = editorWithMarkers(1, 2);
  const { store } = edit;
  const steps = () => store.history.undoStack.length;
  const before = steps();
  const id = markers()[0]?.id ?? '';
  expect(renameMarkerById(store, id, '  Big   reveal ')).toBe(true);
  expect(markers()[0]?.name).toBe('Big reveal');
  expect([renameMarkerById(store, id, 'Big reveal'), renameMarkerById(store, 'gone', 'x')]).toEqual([
    false,
    false,
  ]);
  expect(removeMarkerById(store, 'gone')).toBe(false);
  expect(steps()).toBe(before + 1);
  renameMarkerById(store, id, '  ');
  // A blank name takes the name away instead of storing an empty one.
  expect(markers()[0]).toEqual({ id, atSec: 1 });
  // The three steps are the rename, the blanking and the first clear. The second clear finds
  // nothing and adds none.
  expect([clearMarkers(store), clearMarkers(store), steps()]).toEqual([2, 0, before + 3]);
});
