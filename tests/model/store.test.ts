/*
 * Checks the store that holds the open project: undo history, unsaved state, playhead, selection,
 * listeners and the edits that act on clips and tracks. An edit adds an undo step and tells the
 * listeners, whereas moving the playhead only tells them. Undo and redo swap the document while
 * keeping the selection in line with the clips that exist. The last two tests check plain helpers
 * for selections and flags without a store.
 */
import { expect, test, vi } from 'vitest';
import { createEmptyProject } from '#shared/types/project';
import { flagRange } from '#window/state/ops/marks/flags';
import { combineSelection } from '#window/state/selection';
import { FIRST_VIEW } from '#window/state/view';
import { newEditor } from '../support/editor';

test('work is unsaved until it is saved or undone', () => {
  const edit = newEditor();
  const { store } = edit;
  expect(store.hasUnsavedChanges()).toBe(false);
  store.addTrack('video');
  expect(store.hasUnsavedChanges()).toBe(true);
  edit.undo();
  // Undoing back to the last saved state counts as saved, so this is not a flag that any edit or
  // undo simply sets.
  expect(store.hasUnsavedChanges()).toBe(false);
  edit.redo();
  store.markSaved();
  expect(store.hasUnsavedChanges()).toBe(false);
  store.markUnsaved();
  expect(store.hasUnsavedChanges()).toBe(true);
});

// Documents are compared as text, so ids must come back as well.
test('undo and redo bring back the very same document, and drop vanished clips from the selection', () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  edit.playhead(4);
  const whole = edit.text();
  edit.cut();
  const cut = edit.text();
  expect(edit.layout('v1')).toBe('0-4 4-10');
  edit.store.selectAll();
  expect(edit.undo()).toBe(true);
  expect(edit.text()).toBe(whole);
  // The cut made four clips, all selected; undo leaves the two that exist in the older document.
  expect(edit.store.selectedClipIds).toHaveLength(2);
  edit.redo();
  expect(edit.text()).toBe(cut);
  expect(edit.redo()).toBe(false);
});

// A new project has four tracks. Of the 201 added, the oldest falls out of the history and cannot
// be taken back, which leaves five.
test('two hundred edits can be undone, and no more', () => {
  const { store } = newEditor();
  for (let added = 0; added < 201; added += 1) store.addTrack('video');
  let undone = 0;
  while (store.undo()) undone += 1;
  expect(undone).toBe(200);
  expect(store.project.tracks).toHaveLength(5);
});

test('guides stay as they are through undo and redo', () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  // push returns the new length, so the comparison gives true, which tells the store that
  // something changed.
  edit.store.editGuides((guides) => guides.push({ id: 'guide', axis: 'h', at: 0.5 }) > 0);
  // This takes back the inserted movie, as the guide left no step of its own.
  edit.undo();
  expect(edit.store.project.guides).toHaveLength(1);
  edit.redo();
  expect(edit.store.project.guides).toHaveLength(1);
});

test('another project starts clean', () => {
  const edit = newEditor();
  const { store } = edit;
  edit.insert('movie', 10);
  edit.playhead(3);
  const mask = { width: 1, height: 1, data: new Uint8Array(1) };
  store.changeView({ flags: [1, 2], ghost: { atSec: 1, mask }, wrapMode: 'end', showsGuides: false });
  // Kept from before the load, to show that the old project's handle gets closed and a new one
  // takes its place.
  const { opened } = store;

  store.loadProject(createEmptyProject('Other', 'landscape_1080p'), '/other.velloc.json');

  expect(store.undo()).toBe(false);
  expect(store.project.canvas.width).toBe(1920);
  expect([store.playheadSec, store.selectedClipIds, store.hasUnsavedChanges()]).toEqual([0, [], false]);
  // Flags, ghost and wrap mode belong to the old project and go back to their first values, but
  // whether guides show is carried over.
  expect(store.view).toEqual({ ...FIRST_VIEW, showsGuides: false });
  expect([opened.isClosed, store.opened.isClosed]).toEqual([true, false]);
});

// The playhead snaps to frames of 1/30 s, so 1.234 becomes frame 37, and it stops at 0. The
// listener hears two moves and one added track; the last notify comes after it has left.
test('a moving playhead is told to everyone but counts as no edit', () => {
  const { store } = newEditor();
  const listener = vi.fn();
  const stop = store.subscribe(listener);
  const { editCount } = store;
  store.setPlayhead(1.234);
  expect(store.playheadSec).toBeCloseTo(37 / 30, 9);
  store.setPlayhead(-1);
  expect(store.playheadSec).toBe(0);
  expect(store.editCount).toBe(editCount);
  store.addTrack('audio');
  expect(store.editCount).toBe(editCount + 1);
  stop();
  store.notify();
  expect(listener).toHaveBeenCalledTimes(3);
});

test('whoever stops listening in the middle of a notification still hears that one', () => {
  const { store } = newEditor();
  const heard: string[] = [];
  // A placeholder, since the first listener refers to it before the second has subscribed.
  let stopSecond = () => {};
  store.subscribe(() => {
    heard.push('first');
    stopSecond();
  });
  stopSecond = store.subscribe(() => heard.push('second'));
  // The first listener removes the second while this round is running. The round must go on with
  // the listeners it started with, so that removal takes effect in the next one.
  store.notify();
  store.notify();
  expect(heard).toEqual(['first', 'second', 'first']);
});

test('a listener that fails keeps no other from hearing, and its error is told', () => {
  // Silences the expected error and records it; mockRestore puts the real console back for later
  // tests.
  const told = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { store } = newEditor();
  const failure = new Error('no such picture');
  const listener = vi.fn();
  // Subscribed first, so its error comes before the other listener's turn.
  store.subscribe(() => {
    throw failure;
  });
  store.subscribe(listener);
  store.addTrack('audio');
  expect(listener).toHaveBeenCalledOnce();
  expect(told).toHaveBeenCalledWith(expect.any(String), failure);
  told.mockRestore();
});

test('a cut between two frames lands on the frame that the playhead shows', () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  // Assigned directly because setPlayhead would snap it to a frame. The cut has to do that itself:
  // 4.0137 falls in frame 120, which is second 4.
  edit.store.playheadSec = 4.0137;
  edit.cut();
  expect(edit.layout('v1')).toBe('0-4 4-10');
  // The clips already meet at 4, so a second cut must not leave an empty piece.
  edit.cut();
  expect(edit.layout('v1')).toBe('0-4 4-10');
});

test('a cut takes the clip under the playhead when the selected one lies elsewhere', () => {
  const edit = newEditor();
  const first = edit.insert('film', 5);
  edit.insert('film', 5);
  edit.select(first);
  edit.playhead(7);
  edit.cut();
  expect(edit.layout('v1')).toBe('0-5 5-7 7-10');

  // No clip lies at 20, so nothing is cut and no undo step may appear.
  edit.playhead(20);
  const before = edit.store.history.undoStack.length;
  expect(edit.store.cutAtPlayhead('selected')).toBe(0);
  expect(edit.store.history.undoStack).toHaveLength(before);
});

test('a ripple delete keeps the playhead on its picture and scrolls the timeline along', async () => {
  const edit = newEditor();
  const first = edit.insert('movie', 10);
  edit.insert('movie', 10);
  edit.playhead(13);
  edit.select(first);
  await edit.delete({ ripple: true });
  expect(edit.layout('v1')).toBe('0-10');
  // Everything behind the deleted clip moves left by 10, so second 13 of the old timeline is now
  // second 3. The view scrolls by the same amount.
  expect(edit.store.playheadSec).toBe(3);
  expect(edit.timeline.shown).toContain('shift by -10');

  edit.undo();
  edit.playhead(13);
  edit.select(first);
  // Without ripple the gap stays open, and neither the second movie nor the playhead moves.
  await edit.delete();
  expect(edit.layout('v1')).toBe('10-20');
  expect(edit.store.playheadSec).toBe(13);
});

// The refused delete returns false and must not leave an empty undo step.
test('deleting only locked clips changes nothing and leaves nothing to undo', () => {
  const edit = newEditor();
  const film = edit.insert('film', 5);
  for (const track of edit.store.project.tracks) track.locked = true;
  const before = edit.store.history.undoStack.length;
  expect(edit.store.deleteClipIds([film], true)).toBe(false);
  expect(edit.store.history.undoStack).toHaveLength(before);
});

test('fitting to a limit leaves one frame of room', () => {
  const edit = newEditor();
  expect(edit.store.fitTimelineToLimit(60)).toEqual({ status: 'empty' });
  edit.insert('movie', 90);
  edit.store.selectClip(null);
  expect(edit.store.fitTimelineToLimit(60).status).toBe('fitted');
  // The result is one frame of 1/30 s short of the limit, so asking again finds that it already
  // fits.
  expect(edit.store.timelineDurationSec()).toBeCloseTo(60 - 1 / 30, 4);
  // The selection was emptied before the fit, so it is the fit that selects picture and sound.
  expect(edit.store.selectedClipIds).toHaveLength(2);
  expect(edit.store.fitTimelineToLimit(60).status).toBe('alreadyFits');
});

// The first two movies touch at 5 and form a row, and the film on v2 runs from 4 to 6 beside both.
// The third starts at 11, after a gap of one second, and stays out. Sets are compared because the
// order of the selection does not matter here.
test('selecting a clip takes its partner, and a double click its row and what lies beside it', () => {
  const edit = newEditor();
  const first = edit.insert('movie', 5);
  const second = edit.insert('movie', 5);
  const apart = edit.insert('movie', 5, 11);
  const beside = edit.insert('film', 2, 4, 'v2');
  const partnerOf = (id: string) =>
    edit.store.project.clips.find((clip) => clip.id !== id && clip.linkGroupId === edit.clip(id).linkGroupId)
      ?.id;

  edit.store.selectClip(partnerOf(first) as string);
  expect(new Set(edit.store.selectedClipIds)).toEqual(new Set([first, partnerOf(first)]));

  edit.store.selectRelated(first);
  const row = [first, second, beside, partnerOf(first), partnerOf(second)];
  expect(new Set(edit.store.selectedClipIds)).toEqual(new Set(row));
  expect(edit.store.selectedClipIds).not.toContain(apart);
});

// Starts from a and b. A clip picked twice counts once, adding skips what is already there, and
// toggling takes b out while putting c in.
test.each([
  { mode: 'replace', picked: ['c', 'c'], selection: ['c'] },
  { mode: 'add', picked: ['b', 'c'], selection: ['a', 'b', 'c'] },
  { mode: 'toggle', picked: ['b', 'c'], selection: ['a', 'c'] },
] as const)('picking $picked to $mode gives $selection', ({ mode, picked, selection }) => {
  expect(combineSelection(['a', 'b'], picked, mode)).toEqual(selection);
});

// The flags may come in any order. The second pair lies 0.01 s apart, less than the given 1/60, so
// it makes no area.
test('two flags make an area when they lie apart', () => {
  expect(flagRange([5, 2], 0.01)).toEqual({ startSec: 2, endSec: 5 });
  expect(flagRange([2, 2.01], 1 / 60)).toBeNull();
  expect(flagRange([2], 0.01)).toBeNull();
});
