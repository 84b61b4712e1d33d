/*
 * Exercises anchors, which mark a moment near the start or end of a clip. They are stored in
 * seconds of the file, so the tests keep converting between playhead and source time. The first
 * tests press the anchor key in an editor and look at messages, clips and undo steps; the others
 * ask the anchor functions about bare clips.
 */
import { expect, test } from 'vitest';
import { toggleAnchorAction } from '#window/state/ops/transitions/anchorCommands';
import { anchorPull, anchorsMeet, anchorTimelineSec } from '#window/state/ops/transitions/anchors';
import { aClip, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

/** A pair of picture and sound from 0 to 6 that plays seconds 2 to 8 of its file. */
function editorWithPair() {
  const edit = newEditor();
  const id = edit.insert('movie', 10);
  // Both halves of the pair get the same range but still start at 0, so a playhead at 5 means
  // second 7 of the file.
  for (const clip of edit.store.project.clips) Object.assign(clip, { sourceInSec: 2, sourceOutSec: 8 });
  const anchorAt = (sec: number) => {
    edit.playhead(sec);
    toggleAnchorAction(edit.store);
    // Reading the messages also empties them, so the first one belongs to this key press. Only its
    // first sentence is compared.
    return edit.said()[0]?.split('.')[0];
  };
  return { edit, id, anchorAt };
}

test('the anchor key sets, moves and removes the anchor of the nearer end, for linked sound too', () => {
  const { edit, anchorAt } = editorWithPair();
  const anchors = () => edit.store.project.clips.map(({ anchorIn, anchorOut }) => [anchorIn, anchorOut]);
  // Picture and sound are linked, so both clips must carry the same anchors.
  const both = (...wanted: unknown[]) => expect(anchors()).toEqual([wanted, wanted]);
  expect(anchorAt(5)).toBe("Set the clip's end anchor here");
  both(undefined, 7);
  expect(anchorAt(1)).toBe("Set the clip's start anchor here");
  // 4.5 is nearer to the end at 6 than to the start, so the end anchor moves from 7 to 4.5 + 2 =
  // 6.5. A second press at the same place removes it.
  expect(anchorAt(4.5)).toBe("Moved the clip's end anchor here");
  both(3, 6.5);
  expect(anchorAt(4.5)).toBe("Removed the clip's end anchor");
  both(3, undefined);
  edit.undo();
  both(3, 6.5);
});

test('the anchor key needs a clip under the playhead and leaves no undo step without one', () => {
  const { edit, anchorAt } = editorWithPair();
  // Inserting may have left steps of its own, so the count is compared with this one rather than
  // with 0.
  const steps = edit.store.history.undoStack.length;
  expect(anchorAt(7)).toBe('Anchor: no clip under the playhead');
  expect(edit.store.history.undoStack).toHaveLength(steps);
});

test('an anchor waits while its frame is trimmed away', () => {
  // Second 7 of the file plays at 1 + (7 - 2) = 6. Once the clip ends at 6.5, that frame is not
  // played, and the answer is null though the anchor is still stored.
  const clip = aClip({ timelineStartSec: 1, sourceInSec: 2, sourceOutSec: 8, anchorOut: 7 });
  expect(anchorTimelineSec(clip, 'out')).toBe(6);
  clip.sourceOutSec = 6.5;
  expect(anchorTimelineSec(clip, 'out')).toBeNull();
});

test('removing an anchor and setting it again leaves nothing to save', () => {
  const { edit, anchorAt } = editorWithPair();
  for (const sec of [1, 5]) anchorAt(sec);
  const saved = edit.text();
  // The first press at 1 removes the anchor and the second sets it again.
  for (const sec of [1, 1]) anchorAt(sec);
  expect(edit.text()).toBe(saved);
});

test('the nearest anchored frames pull, in the order in which the clips would play', () => {
  const still = aClip({ sourceOutSec: 6, anchorIn: 3.2, anchorOut: 5 });
  // Its start anchor plays at 4.1 + 1 = 5.1, and the end anchor of the other clip at 5. The pull
  // is thus -0.1, within a reach of 0.5 but not of 0.05.
  const mover = aClip({ timelineStartSec: 4.1, anchorIn: 1 });
  const project = aProject([still, mover]);
  expect(anchorPull(project, [mover.id], 0.5)).toEqual({ offset: expect.closeTo(-0.1), atSec: 5 });
  expect(anchorPull(project, [mover.id], 0.05)).toBeNull();
  // The end anchor of a clip that comes later has nothing to meet there.
  Object.assign(mover, { anchorIn: null, anchorOut: 0.5, timelineStartSec: 3 });
  // The end anchor now lies at 3.5, only 0.3 from the other clip's start anchor at 3.2. Distance
  // alone would allow a pull; the order of the clips rules it out.
  expect(anchorPull(project, [mover.id], 0.5)).toBeNull();
});

test('anchors meet within half a frame', () => {
  // At 30 frames a second, half a frame is 1/60 of a second.
  const meets = (frames: number) =>
    anchorsMeet(aClip({ anchorOut: 5 }), aClip({ anchorIn: 5 + frames / 30 }), 30);
  expect([0.5, 0.6].map(meets)).toEqual([true, false]);
});
