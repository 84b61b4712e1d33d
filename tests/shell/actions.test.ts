/*
 * Runs actions by their id through the real dispatcher on an editor without a window, then checks
 * the store, the clock and the messages. Each test starts with a new editor. Messages gather until
 * `edit.said()` is called, which hands them out and empties the list, so each check sees only what
 * came since the last. Time moves through `edit.pass`, and tests about deleting use this to look
 * both before and after the delete is done.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ActionId } from '#shared/actions/actionIds';
import { ALL_ACTIONS } from '#window/actions/allActions';
import { offerActions, runAction } from '#window/input/dispatcher';
import { setAppSetting } from '#window/state/appSettingsStore';
import { type Editor, newEditor } from '../support/editor';

let edit: Editor;

beforeEach(() => {
  offerActions(ALL_ACTIONS);
  edit = newEditor();
});

/**
 * Runs the actions one right after the other, with no time between them, as if the keys were
 * pressed faster than anything can finish. What would move the view of the timeline is replaced by
 * functions that do nothing.
 */
function run(...ids: ActionId[]): void {
  const view = { zoomBy: vi.fn(), pagePlayhead: vi.fn(), showPlayhead: vi.fn(), revealSelection: vi.fn() };
  const timeline = { ...edit.timeline, ...view };
  for (const id of ids) runAction(id, { store: edit.store, clock: edit.clock, timeline });
}

test('undo and redo pause, and say what brings the edit back or that there is nothing', () => {
  edit.insert('film', 10);
  edit.clock.play();
  // The insert is a single step, so the second undo finds nothing and says so instead of failing.
  run('edit.undo', 'edit.undo');
  expect(edit.clock.isPlaying).toBe(false);
  expect(edit.said()).toEqual(['Undone. Shift+Z redoes it.', 'Undo: nothing to undo.']);
  run('edit.redo', 'edit.redo');
  expect(edit.store.project.clips).toHaveLength(1);
  expect(edit.said()).toEqual(['Redone. Z undoes it.', 'Redo: nothing to redo.']);
});

test('a picked event goes before the selected clips', async () => {
  const clipId = edit.insert('film', 10);
  // Adding an event also picks it. The first delete therefore takes the event and leaves the clip,
  // and only the next one takes the clip.
  run('event.add', 'edit.delete');
  expect(edit.clip(clipId).events).toEqual([]);
  run('edit.delete');
  // A deleted clip goes only after a while, so the result is looked at once that time is over.
  await edit.pass(1000);
  expect(edit.store.project.clips).toEqual([]);
});

test('what is pressed right after a delete finds the clips gone, and undo brings them back', async () => {
  const first = edit.insert('film', 10);
  edit.insert('film', 10);
  edit.select(first);
  // No time passes between the two. The undo has to bring back the clip at once, and the delete
  // may not finish later on: the layout is the same after a second.
  run('edit.rippleDelete', 'edit.undo');
  expect(edit.layout('v1')).toBe('0-10 10-20');
  await edit.pass(1000);
  expect(edit.layout('v1')).toBe('0-10 10-20');
  edit.select(first);
  // The second delete finds nothing selected. Had it taken the other clip, the layout would be
  // empty. That clip has slid from 10-20 to 0-10, so the end is at 10.
  run('edit.rippleDelete', 'edit.rippleDelete', 'playhead.toEnd');
  expect([edit.layout('v1'), edit.store.playheadSec]).toEqual(['0-10', 10]);
  await edit.pass(1000);
  expect(edit.layout('v1')).toBe('0-10');
});

test('closing the gap on the left tells how far the clips slid', () => {
  run('edit.closeGapLeft');
  edit.insert('film', 4, 0);
  // The film ends at 4 and the photo starts at 4.5, which makes the 0.50 s of the message. The
  // clip inserted last is the selected one.
  edit.insert('photo', 5, 4.5);
  run('edit.closeGapLeft', 'edit.closeGapLeft');
  expect(edit.said()).toEqual([
    'Close gap: no clip is selected. Click a clip first.',
    'Slid 1 clip left 0.50 s.',
    'Close gap: the selection already touches what is on its left.',
  ]);
});

test('the shuttle doubles in its direction and starts anew the other way', () => {
  edit.insert('film', 100);
  edit.playhead(50);
  const rates = (...ids: ActionId[]) =>
    ids.map((id) => {
      run(id);
      return edit.clock.rate;
    });
  const [back, forward] = ['playback.shuttleBack', 'playback.shuttleForward'] as const;
  // Each press doubles the speed up to 8. A press the other way does not slow down step by step
  // but goes straight to 1 in that direction, hence 8 to -1 and -2 to 1.
  expect(rates(forward, forward, forward, forward, forward, back, back, forward)).toEqual([
    1, 2, 4, 8, 8, -1, -2, 1,
  ]);
  // Compared as sets, because speeds come up more than once and only the wording matters here.
  expect(new Set(edit.said())).toEqual(
    new Set([
      'Playing.',
      'Playing 2x. K stops.',
      'Playing 4x. K stops.',
      'Playing 8x. K stops.',
      'Playing backwards 1x. K stops.',
      'Playing backwards 2x. K stops.',
    ]),
  );
  // The toggle pauses at speed 1. The next press starts at 1 again and does not double what was
  // there before the pause.
  run('playback.toggle', forward);
  expect(edit.clock.rate).toBe(1);
});

test('markers lie in time order, and the jumps stop at each', () => {
  edit.insert('film', 10);
  // Without any marker the jump does nothing but say so.
  run('playhead.nextMarker');
  // Set in the wrong order on purpose, 5 before 2, so that the order of the list can not come from
  // the order of setting.
  for (const sec of [5, 2]) {
    edit.playhead(sec);
    run('marker.toggle');
  }
  edit.said();
  // The playhead is at 2, on a marker. That one does not count as lying before it.
  run('playhead.prevMarker');
  expect(edit.said()).toEqual(['Markers: none before the playhead.']);
  edit.clock.play();
  run('playhead.nextMarker');
  expect([edit.store.playheadSec, edit.clock.isPlaying]).toEqual([5, false]);
  // 0.01 s beside the marker is less than a frame of 1/30 s, so the toggle removes the marker at 5
  // instead of setting a second one.
  edit.store.playheadSec = 5.01;
  run('marker.toggle');
  expect(edit.store.project.markers).toMatchObject([{ atSec: 2 }]);
  run('edit.undo');
  expect(edit.store.project.markers).toMatchObject([{ atSec: 2 }, { atSec: 5 }]);
});

test('steps by frame pause, steps by second play on, and none goes before the start', () => {
  edit.insert('film', 10);
  edit.clock.play();
  run('playhead.secondForward');
  expect([edit.store.playheadSec, edit.clock.isPlaying]).toEqual([1, true]);
  // From 1 s one frame back at 30 frames a second is 1 - 1/30 = 29/30.
  run('playhead.frameBack');
  expect(edit.store.playheadSec).toBeCloseTo(29 / 30);
  expect(edit.clock.isPlaying).toBe(false);
  run('playhead.toStart', 'playhead.frameBack');
  expect(edit.store.playheadSec).toBe(0);
  // The end of the last clip counts as a cut. The second jump finds none after it and stays at 10.
  run('playhead.nextCut', 'playhead.nextCut');
  expect(edit.store.playheadSec).toBe(10);
});

test('choices say what they mean, also when there is nothing to change', () => {
  run('playback.wrapEnd');
  expect(edit.store.view.wrapMode).toBe('end');
  setAppSetting('uiScale', 150);
  // The first goes from 150 back to 100, the second has nothing left to do and still gives an
  // answer.
  run('settings.resetUiScale', 'settings.resetUiScale');
  expect(edit.said()).toEqual([
    'End Wrap: the first 2 s of sound play again after the end (faint on the timeline), then playback stops; ' +
      'play again starts from the first time you can see on the timeline.',
    'Interface Size back to 100%.',
    'Interface Size is already 100%.',
  ]);
});
