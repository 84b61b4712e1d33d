/*
 * Deletes clips, with and without closing the gap, and checks what becomes of everything that
 * stays: later clips, other tracks, captions and the playhead. A delete first shows its clips in
 * red for a moment and then carries on, so some tests start it without waiting and change things
 * meanwhile. The last tests slide clips left into a gap and remove a file with all its pieces.
 */
import { expect, test } from 'vitest';
import { createEmptyProject } from '#shared/types/project';
import { closeGapLeftOfSelection } from '#window/state/ops/cut/closeGap';
import { requestDeleteClips } from '#window/state/ops/cut/deleteCommands';
import { newEditor } from '../support/editor';

test('deleting half of a cut movie takes its sound along', async () => {
  const edit = newEditor();
  const movie = edit.insert('movie', 10);
  edit.playhead(4);
  edit.cut();
  // The cut left the right halves selected. The old id now belongs to the left half, which is why
  // 4-10 remains.
  edit.select(movie);
  edit.said();
  await edit.delete();
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['4-10', '4-10']);
  expect(edit.said()).toEqual(['Deleted 2 clips.']);
  edit.undo();
  edit.select(movie);
  await edit.delete({ ripple: true });
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-6', '0-6']);
  expect(edit.said()).toEqual(['Deleted 2 clips and closed the gap.']);
});

test('closing several gaps at once keeps the other gaps and the other tracks as they are', async () => {
  const edit = newEditor();
  const first = edit.insert('film', 2, 0);
  edit.insert('film', 3, 2);
  const third = edit.insert('film', 4, 6);
  edit.insert('film', 5, 11);
  edit.insert('song', 30, 0);
  // The holes are 2 and 4 seconds long. The clip at 2 moves by 2 and the one at 11 by 2 + 4 = 6,
  // to 5. The two older gaps of one second each add up to the space from 3 to 5.
  edit.select(first, third);
  await edit.delete({ ripple: true });
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-3 5-10', '0-30']);
});

test('clips that lay side by side leave no gap, and captions after them stay on their pictures', async () => {
  const edit = newEditor();
  const movie = edit.insert('movie', 8);
  // Its sound already plays below the photo.
  Object.assign(edit.clip(movie), { timelineStartSec: 4, sourceInSec: 4 });
  const photo = edit.insert('photo', 4, 0);
  edit.insert('movie', 8);
  const cues = [1, 5, 9].map((startSec) => ({ startSec, endSec: startSec + 2, text: '' }));
  edit.store.project.captionFiles = [{ id: 'srt', path: '/a.srt', name: 'a.srt', cues }];
  edit.select(movie, photo);
  await edit.delete({ ripple: true });
  // The holes 0-4 and 4-8 touch and count as one of 8 seconds, so the second movie moves from 8 to
  // 0.
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-8', '0-8']);
  // The captions at 1 and 5 go with their pictures; the one at 9 moves by the same 8 seconds to 1.
  expect(edit.store.project.captionFiles[0]?.cues).toEqual([{ startSec: 1, endSec: 3, text: '' }]);
});

test('the playhead stays before the next picture, or where it is when its own picture goes', async () => {
  const edit = newEditor();
  const first = edit.insert('film', 10, 0);
  const second = edit.insert('film', 10, 20);
  edit.playhead(15);
  edit.select(first);
  await edit.delete({ ripple: true });
  // The playhead was 5 seconds before the second clip and still is, as both moved by 10.
  expect(edit.store.playheadSec).toBe(5);
  // Now it stands inside the clip to be deleted, which spans 10 to 20, and must not jump.
  edit.playhead(12);
  edit.select(second);
  await edit.delete({ ripple: true });
  expect(edit.store.playheadSec).toBe(12);
});

test('the doomed clips show red for two frames, and pressing again meanwhile does nothing', async () => {
  const edit = newEditor();
  const film = edit.insert('film', 10);
  edit.insert('film', 10);
  edit.select(film);
  // Not awaited, so that the test can look in while the warning is still showing.
  const deleted = requestDeleteClips(edit.store, edit.timeline, false);
  await edit.pass(20);
  expect(edit.timeline.shown).toEqual([`red ${film}`]);
  // With both clips selected, a second request that went through would delete them both.
  edit.store.selectAll();
  await requestDeleteClips(edit.store, edit.timeline, false);
  expect(edit.layout('v1')).toBe('0-10 10-20');
  await edit.pass(100);
  await deleted;
  expect(edit.timeline.shown.at(-1)).toBe('no red');
  // The clips were fixed when the key was pressed: the second film stays, although it was selected
  // in the meantime.
  expect(edit.layout('v1')).toBe('10-20');
});

test('nothing is deleted from a project that was opened during the warning', async () => {
  const edit = newEditor();
  edit.insert('film', 10);
  // The copy has the same clip ids, so a pending delete that went by ids alone would still find
  // its clip in the newly loaded project.
  const saved = structuredClone(edit.store.project);
  const deleted = requestDeleteClips(edit.store, edit.timeline, false);
  edit.store.loadProject(saved, null);
  await edit.pass(100);
  await deleted;
  expect(edit.layout('v1')).toBe('0-10');
  edit.store.loadProject(createEmptyProject('Untitled', 'portrait_1080p'), null);
  expect(edit.said()).toEqual([]);
});

test('a ripple delete with nothing selected takes the clip under the playhead', async () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  edit.insert('movie', 5);
  edit.select();
  edit.playhead(3);
  await edit.delete();
  expect(edit.said()).toEqual(['Delete: no clip is selected. Click a clip first.']);
  // Only the ripple delete falls back to the clip under the playhead; the plain one above just
  // explained itself.
  await edit.delete({ ripple: true });
  expect([edit.layout('v1'), edit.layout('a1')]).toEqual(['0-5', '0-5']);
  edit.playhead(8);
  edit.said();
  await edit.delete({ ripple: true });
  expect(edit.said()).toEqual(['Ripple delete: nothing selected and no clip under the playhead.']);
});

test('clips slide left together until the first one touches something', () => {
  const edit = newEditor();
  edit.insert('photo', 2, 0);
  const second = edit.insert('photo', 2, 4);
  const third = edit.insert('photo', 2, 8);
  const left = edit.insert('photo', 2, 10);
  edit.clip(left).transitionIn = { kind: 'crossfade', durationSec: 1 };
  edit.select(second, third);
  // The second photo can move from 4 to 2 before it touches the first. The third moves by the same
  // 2, to 6, and keeps its distance. That opens a gap before the clip at 10, so its crossfade has
  // nothing left to fade from and is removed.
  expect(closeGapLeftOfSelection(edit.store)).toEqual({ moved: 2, amountSec: 2 });
  expect([edit.layout('v1'), edit.clip(left).transitionIn]).toEqual(['0-2 2-4 6-8 10-12', null]);
  const steps = edit.store.history.undoStack.length;
  // Already touching, the clips are still counted but move by 0, and no undo step is added.
  expect(closeGapLeftOfSelection(edit.store)).toEqual({ moved: 2, amountSec: 0 });
  expect(edit.store.history.undoStack).toHaveLength(steps);
  edit.undo();
  expect(edit.layout('v1')).toBe('0-2 4-6 8-10 10-12');
});

test('removing a file from the bin takes every piece of it', () => {
  const edit = newEditor();
  edit.insert('movie', 10);
  edit.insert('photo', 5);
  edit.playhead(4);
  edit.cut();
  expect(edit.store.removeAsset('movie 10')).toBe(true);
  // The cut made four movie clips, two pictures and two sounds; the photo is what remains.
  expect(edit.store.project.clips).toHaveLength(1);
  expect(edit.store.removeAsset('movie 10')).toBe(false);
});
