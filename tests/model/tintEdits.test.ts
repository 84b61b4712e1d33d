/*
 * Exercises the commands that place tint events, change their looks and move their edges, through
 * an editor wrapped with shortcuts for adding at a second and for reading spans. A new event is 2
 * s long, which explains many of the expected numbers. Previews and drags join into one undo step,
 * so a test ends the gesture before it starts on the next edge.
 */
import { expect, test } from 'vitest';
import type { TintEvent } from '#shared/types/tint';
import {
  addTintEventAtPlayhead,
  commitTintRow,
  previewTintRow,
  resetTintAt,
  setTintColorAt,
  slideTintEvent,
  stretchTintEvent,
  tintPresetAtPlayhead,
} from '#window/state/ops/picture/tintCommands';
import { newEditor } from '../support/editor';

function tintedEdit() {
  const editor = newEditor();
  const { store } = editor;
  const events = () => store.project.tint?.events ?? [];
  /** Answers the event, or why there is none. */
  const add = (sec: number, preset?: Parameters<typeof tintPresetAtPlayhead>[1]) => {
    editor.playhead(sec);
    const added = preset ? tintPresetAtPlayhead(store, preset, '#00FF00') : addTintEventAtPlayhead(store);
    return 'event' in added ? added.event : added.refused;
  };
  // Four digits make one frame of 1/30 s read as 0.0333.
  const spans = () =>
    events().map(({ atSec, durSec }) => [atSec, atSec + durSec].map((sec) => Number(sec.toFixed(4))));
  return { editor, store, events, add, spans };
}

test('an event makes the track it needs, in one step, and a ruler then changes its look', () => {
  const { editor, store, events, add } = tintedEdit();
  add(2);
  editor.playhead(2.5);
  // With null in place of an event id the playhead decides, here at 2.5 inside the event. Both
  // previews and the commit make one step: the first undo goes from 80 straight to 0, the second
  // removes the event together with its track.
  for (const value of [30, 60]) previewTintRow(store, 'fill', value, null);
  expect(commitTintRow(store, 'fill', 80, null)).toBe(true);
  expect([events()[0]?.look.fill, store.project.tint?.base.fill]).toEqual([80, 0]);
  editor.undo();
  expect(events()[0]?.look.fill).toBe(0);
  editor.undo();
  expect(store.project.tint ?? null).toBeNull();
});

test('a ruler that is held while the edit plays on keeps changing the same look', () => {
  const { editor, store, events, add } = tintedEdit();
  add(1);
  add(4);
  editor.playhead(2);
  previewTintRow(store, 'hue', 20, null);
  // The events cover 1 to 3 and 4 to 6, so the playhead has reached the second one before the
  // commit. The value must still land in the first, where the preview began.
  store.playheadSec = 4.5;
  commitTintRow(store, 'hue', 40, null);
  expect(events().map(({ look }) => look.hue)).toEqual([40, 0]);
});

test('there is no room inside an event, nor where one starts', () => {
  const { add } = tintedEdit();
  // The event covers 2 up to, but not including, 4. So 3 and 2 are refused for different reasons,
  // and 4 is free.
  add(2);
  expect(add(3)).toBe("the playhead is inside another tint event. Move it past that event's end.");
  expect(add(2)).toBe('a tint event already starts here.');
  expect((add(4) as TintEvent).atSec).toBe(4);
});

test('an event that is added right after one that ends between two frames begins at that end', () => {
  const { store, add, spans } = tintedEdit();
  const first = add(0) as TintEvent;
  // This end lies between the frames at 1 and 1.0333. The playhead at 1 is therefore still inside
  // the first event by 0.01 s, and the new event is moved to 1.01 instead of being refused.
  commitTintRow(store, 'length', 1.01, first.id);
  add(1);
  expect(spans()).toEqual([
    [0, 1.01],
    [1.01, 3.01],
  ]);
});

test('events are slid and stretched as far as their neighbours let them', () => {
  const { store, add, spans } = tintedEdit();
  const first = add(2) as TintEvent;
  const second = add(6) as TintEvent;
  expect(slideTintEvent(store, second.id, 1)).toBe(true);
  expect(spans()[1]).toEqual([4, 6]);
  // The event already touches its neighbour at 4, so nothing moves and the answer is false.
  expect(slideTintEvent(store, second.id, 0)).toBe(false);
  store.gesture.end();
  expect(stretchTintEvent(store, first.id, 'end', 10)).toBe(false);
  // One frame is the least an event keeps, so its end stops at 2 + 1/30.
  stretchTintEvent(store, first.id, 'end', 0);
  expect(spans()[0]).toEqual([2, 2.0333]);
  store.gesture.end();
  slideTintEvent(store, first.id, -5);
  expect(spans()[0]).toEqual([0, 0.0333]);
});

test('an event whose start is dragged away and back leaves no step, whatever the digits of its times', () => {
  const { store, add } = tintedEdit();
  const steps = () => store.history.undoStack.length;
  for (const atSec of [1.1, 4.3, 7.7]) {
    const event = add(atSec) as TintEvent;
    const before = steps();
    // Times such as 1.1 have no exact binary form, so a start that is worked out anew may differ
    // in its last digits. That must not count as a change.
    for (const toSec of [atSec + 0.2, event.atSec]) stretchTintEvent(store, event.id, 'start', toSec);
    store.gesture.end();
    expect(steps()).toBe(before);
  }
});

test('presets start from the look that is there', () => {
  const { store, events, add } = tintedEdit();
  add(3, 'black');
  expect(events()[0]?.look).toMatchObject({ fill: 100, fillColor: '#000000' });
  // On an event's own start a preset changes that event, where a plain add would be refused. The
  // colour is kept in lower case.
  add(3, 'color');
  expect(events().map(({ look }) => look.fillColor)).toEqual(['#00ff00']);
  expect(add(3, 'color')).toBe('that is the look there already.');
  // Fill 100 is carried over from the event at 3, and the preset sets the saturation.
  expect((add(6, 'desaturate') as TintEvent).look).toMatchObject({ fill: 100, saturation: -100 });
  expect((add(9, 'normal') as TintEvent).look.fill).toBe(0);
  // The playhead is still on the normal look at 9, which leaves nothing to reset until a colour is
  // set. The calls run from left to right, so the order inside these arrays matters.
  expect([resetTintAt(store), setTintColorAt(store, 'washColor', '#8FB3FF')]).toEqual([false, true]);
  expect([resetTintAt(store), events()[2]?.look.washColor]).toEqual([true, '#d9a066']);
});
