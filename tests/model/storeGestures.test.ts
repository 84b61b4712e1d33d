/*
 * Checks how small changes are gathered into undo steps. A drag sends its moves through
 * gesture.edit under one key, and gesture.end closes the run, returning whether a step is left.
 * The tests then count the steps on top of the inserted song, which beforeEach makes anew.
 */
import { beforeEach, expect, test } from 'vitest';
import { type Editor, newEditor } from '../support/editor';

let edit: Editor;
let sound: string;

beforeEach(() => {
  edit = newEditor();
  sound = edit.insert('song', 10);
});

/** How many undos it takes back to where the clip had just been inserted. */
function stepsSinceInsert(): number {
  let steps = 0;
  // The one entry left is the insert itself. Counting really undoes the edits, so it has to come
  // last or before checks on the earlier state.
  while (edit.store.history.undoStack.length > 1 && edit.undo()) steps += 1;
  return steps;
}

const drag = (volume: number) =>
  edit.store.gesture.edit('volume line', () => {
    const clip = edit.clip(sound);
    // Returning false reports a move that changed nothing.
    if (clip.volume === volume) return false;
    clip.volume = volume;
    return true;
  });

test('a drag is one undo step, also when its first moves change nothing', () => {
  for (const volume of [1, 1, 1.2, 1.5, 1.5, 2]) drag(volume);
  expect(edit.store.gesture.end()).toBe(true);
  expect(stepsSinceInsert()).toBe(1);
  expect(edit.clip(sound).volume).toBe(1);
});

test('a drag that ends where it began leaves no step, and takes no other with it', () => {
  const before = edit.text();
  drag(1.2);
  drag(1);
  expect(edit.store.gesture.end()).toBe(false);
  // With no run open, a second end must not take back the insert.
  expect(edit.store.gesture.end()).toBe(false);
  expect(edit.text()).toBe(before);
  expect(stepsSinceInsert()).toBe(0);
});

test('an undo in the middle of a drag is kept: the drag goes on as a step of its own', () => {
  drag(1.2);
  edit.undo();
  drag(1.5);
  drag(1.6);
  edit.store.gesture.end();
  expect(edit.clip(sound).volume).toBe(1.6);
  expect(stepsSinceInsert()).toBe(1);
});

test('an edit that comes in the middle of a drag is a step of its own and survives the end of the drag', () => {
  drag(1.2);
  edit.store.addTrack('video');
  edit.store.gesture.end();
  expect(edit.store.project.tracks).toHaveLength(5);
  expect(stepsSinceInsert()).toBe(2);
});

// Pauses of 300 and 400 ms still join and 401 does not, so the first three notches make one step
// and the fourth another.
test('wheel notches join while they follow each other quickly', async () => {
  const notch = () =>
    edit.store.gesture.edit(
      'wheel',
      () => {
        edit.clip(sound).volume += 0.1;
        return true;
      },
      400,
    );
  for (const pauseMs of [300, 400, 401, 100]) {
    notch();
    await edit.pass(pauseMs);
  }
  expect(stepsSinceInsert()).toBe(2);
});

test('a run whose first change is refused never joins the edit before it', () => {
  // The song already has volume 1, so this leaves no step to join. The next two calls must share a
  // step of their own; joined to the insert, undoing them would remove the song.
  edit.store.setVolumeForSelected(1);
  edit.store.setVolumeForSelected(1.5, false);
  edit.store.setVolumeForSelected(1.7, false);
  expect(stepsSinceInsert()).toBe(1);
  expect(edit.layout('a1')).toBe('0-10');
});

test('an edit that changes nothing leaves no step but forgets what could be redone', () => {
  edit.store.addTrack('video');
  edit.undo();
  edit.store.setVolumeForSelected(1);
  expect(edit.redo()).toBe(false);
  expect(stepsSinceInsert()).toBe(0);
});
