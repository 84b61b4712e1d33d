/*
 * Checks which stretches of other clips are reported as covered when something is dragged,
 * inserted from the bin or pasted over them. The drag test also makes sure that the clips below
 * stay untouched while the clip is merely held there. The other two follow the report into the
 * message that the user reads.
 */
import { expect, test } from 'vitest';
import { beginMove, clipsToMove, coveredByDrop, moveClips } from '#window/state/ops/drag/move';
import { copySelection, pasteClipboard } from '#window/state/ops/lay/clipboardCommands';
import { type Covered, coveredByInsert, coveredText } from '#window/state/ops/lay/covered';
import { newEditor } from '../support/editor';

const stretches = (covered: readonly Covered[]) =>
  covered
    .map(({ trackId, startSec, endSec }) => `${trackId} ${startSec.toFixed(1)}-${endSec.toFixed(1)}`)
    .join(' ');

test.each([
  ['inside another clip', 3, 'v1 3.0-5.0'],
  ['over the end of one, which fades into it', 9, ''],
  ['beside it', 10, ''],
  ['over the whole of a shorter one', 19.5, 'v1 20.0-21.0'],
])('a clip held %s', (_where, atSec, expected) => {
  const edit = newEditor();
  edit.insert('film', 10, 0, 'v1');
  edit.insert('film', 1, 20, 'v1');
  const photo = edit.insert('photo', 2, 30, 'v1');
  const { project } = edit.store;
  // The held photo is left out because its own start does change; the rest must stay the same to
  // the letter.
  const before = () => JSON.stringify(project.clips.filter(({ id }) => id !== photo));
  const others = before();
  const move = beginMove(project, photo, clipsToMove(project, [], photo));
  // `moveClips` takes a shift, not a position, and the photo started at 30. Held at 9 it spans 9
  // to 11 and overlaps the film's last second, which counts as a fade and not as covering. At 19.5
  // it spans 19.5 to 21.5 and hides all of 20 to 21.
  edit.store.edit(() => moveClips(project, move, atSec - 30));
  expect(stretches(coveredByDrop(edit.store.index(), move))).toBe(expected);
  expect(before()).toBe(others);
});

test('a movie from the bin covers pictures, and its sound goes where there is room', () => {
  const edit = newEditor();
  edit.insert('movie', 10, 0);
  const [movie] = edit.store.project.assets;
  const covered = movie ? coveredByInsert(edit.store.index(), movie, 4, 'v1') : [];
  // Ten seconds from 4 would reach 14, but the report ends at 10, where the covered picture ends.
  // The sound on a1 is not listed.
  expect(stretches(covered)).toBe('v1 4.0-10.0');
  expect(coveredText(edit.store.project, covered)).toBe(
    'Covered movie 10; its sound stays. Z brings it back.',
  );
});

test('a paste names what it was laid over', async () => {
  const edit = newEditor();
  edit.insert('film', 4, 0);
  edit.insert('photo', 2, 10);
  // Relies on the photo, inserted last, being the selection.
  copySelection(edit.store);
  edit.playhead(1);
  // Reading the messages also empties the list, so the check below sees the paste alone.
  edit.said();
  await pasteClipboard(edit.store);
  expect(edit.said()).toEqual(['Pasted 1 clip. Covered film 4. Z brings it back.']);
});
