/*
 * Tests dragging clips from the grab to the drop. A move is begun on a project with the grabbed
 * clip and the ids that go along; shifts are then applied to it, and dropping settles overlaps,
 * linked sound and tracks. Shifts count from where the clips stood when the move began, so
 * repeated calls do not add up. Some tests work on bare projects, others run the same steps
 * through an editor.
 */
import { expect, test } from 'vitest';
import { clipEndSec } from '#shared/speed/clipTime';
import {
  beginMove,
  clipsToMove,
  dropClips,
  moveClips,
  pullToAnchors,
  shiftToFrame,
} from '#window/state/ops/drag/move';
import { aClip, aProject } from '../support/documents';
import { newEditor } from '../support/editor';

function linkedPair() {
  const picture = aClip({ linkGroupId: 'pair', timelineStartSec: 2 });
  const sound = aClip({ linkGroupId: 'pair', timelineStartSec: 2, trackId: 'a1' });
  return { picture, sound, project: aProject([picture, sound]) };
}

test('a picture takes its sound along, sound slides alone', () => {
  const { picture, sound, project } = linkedPair();
  // The picture is selected here, yet grabbing the sound moves the sound alone.
  const slide = beginMove(project, sound.id, clipsToMove(project, [picture.id], sound.id));
  moveClips(project, slide, 1);
  expect([picture.timelineStartSec, sound.timelineStartSec]).toEqual([2, 3]);
  const move = beginMove(project, picture.id, clipsToMove(project, [], picture.id));
  moveClips(project, move, 3, 'v2');
  // The new move starts from 2 and 3, so a shift of 3 gives 5 and 6: the sound keeps the second by
  // which it had slid away.
  expect([picture.timelineStartSec, sound.timelineStartSec]).toEqual([5, 6]);
  expect([picture.trackId, sound.trackId]).toEqual(['v2', 'a1']);
});

test('a sound that is brought back to its picture leaves out what would lie before 0', () => {
  const { picture, sound, project } = linkedPair();
  // The picture now shows source second 0.02 at time 0. A sound in step with it would have to
  // start at -0.02, so those 0.02 s are cut from its front and it ends at 10 - 0.02 = 9.98.
  Object.assign(picture, { timelineStartSec: 0, sourceInSec: 0.02 });
  const move = beginMove(project, sound.id, clipsToMove(project, [], sound.id));
  moveClips(project, move, -2);
  dropClips(project, move);
  expect([sound.timelineStartSec, sound.sourceInSec, clipEndSec(sound)]).toEqual([0, 0.02, 9.98]);
});

test('clips change tracks together or not at all', () => {
  const [upper, lower, still] = [aClip({ trackId: 'v2' }), aClip(), aClip({ trackId: 'a1' })];
  const project = aProject([upper, lower, still]);
  const move = beginMove(project, lower.id, [upper.id, lower.id]);
  moveClips(project, move, 1, 'v2');
  // The shift in time still applies when the change of track is refused for the group.
  expect([upper, lower].map((clip) => [clip.trackId, clip.timelineStartSec])).toEqual([
    ['v2', 1],
    ['v1', 1],
  ]);
  const alone = beginMove(project, lower.id, [lower.id]);
  moveClips(project, alone, 0, 'a1');
  expect(lower.trackId).toBe('v1');
  // A picture may not go to the sound track a1, nor to v2 once that is locked. In both cases it
  // stays on v1.
  for (const track of project.tracks) track.locked = track.id === 'v2';
  moveClips(project, alone, 0, 'v2');
  expect(lower.trackId).toBe('v1');
});

test('of a clip under several dropped ones stays what lies between them', () => {
  const edit = newEditor();
  edit.insert('film', 20, 0, 'v1');
  const first = edit.insert('film', 2, 4, 'v2');
  const second = edit.insert('film', 3, 10, 'v2');
  edit.select(first, second);
  // Moving the grabbed clip from 10 to 11 shifts both by 1, so they land on 5-7 and 11-14. The
  // long clip has to be cut twice and keep its middle, 7-11.
  edit.move(second, 11, 'v1');
  expect(edit.layout('v1')).toBe('0-5 5-7 7-11 11-14 14-20');
});

test('the grabbed clip lands on a frame and no clip before 0', () => {
  const [first, grabbed] = [aClip({ timelineStartSec: 0.11 }), aClip({ timelineStartSec: 5, trackId: 'v2' })];
  const move = beginMove(aProject([first, grabbed]), grabbed.id, [first.id, grabbed.id]);
  const startsAfter = (wantedSec: number) => {
    const shiftSec = shiftToFrame(move, wantedSec, 30);
    return [0.11 + shiftSec, (5 + shiftSec) * 30];
  };
  // 5 + 1.01 = 6.01 s is frame 180.3 and rounds to 180, so the real shift is 1 s.
  expect(startsAfter(1.01)).toEqual([expect.closeTo(0.11 + 1), expect.closeTo(180)]);
  // The first clip allows at most -0.11, which puts the grabbed one at frame 146.7. Rounding down
  // would push the first below 0, so frame 147 is taken: a shift of -0.1.
  expect(startsAfter(-9)).toEqual([expect.closeTo(0.01), expect.closeTo(147)]);
});

test('anchors within reach pull the moving clips together, unless one would start before 0', () => {
  const still = aClip({ sourceOutSec: 6, anchorOut: 5 });
  const mover = aClip({ timelineStartSec: 10, anchorIn: 1 });
  const other = aClip({ timelineStartSec: 5.95, trackId: 'v2' });
  const project = aProject([still, mover, other]);
  const move = beginMove(project, mover.id, [mover.id, other.id]);
  // The mover now starts at 4.1 with its anchor at 5.1, 0.1 s past the anchor at 5. Closing that
  // gap would take the other clip from 0.05 to -0.05, so nothing is pulled.
  moveClips(project, move, -5.9);
  expect(pullToAnchors(project, move, 0.5)).toBeNull();
  const alone = beginMove(project, mover.id, [mover.id]);
  expect(pullToAnchors(project, alone, 0.05)).toBeNull();
  // The result is the time where the anchors meet, not the shift. With a reach of 0.05 the same
  // gap of 0.1 was too wide.
  expect(pullToAnchors(project, alone, 0.5)).toBe(5);
  expect(mover.timelineStartSec).toBeCloseTo(4);
});

test('a dropped picture overwrites what lies under it, and its sound takes a free track', () => {
  const { picture, sound, project } = linkedPair();
  const under = aClip({ timelineStartSec: 20, sourceOutSec: 4 });
  const music = aClip({ timelineStartSec: 15, sourceOutSec: 30, trackId: 'a1' });
  project.clips.push(under, music);
  const move = beginMove(project, picture.id, [picture.id, sound.id]);
  // The picture comes to lie from 19 to 29 and covers the clip at 20-24 completely. On a1 the
  // sound would cut into the music, which runs from 15 to 45, so it goes to a2 and the music keeps
  // its end.
  moveClips(project, move, 17);
  dropClips(project, move);
  expect(project.clips).not.toContain(under);
  expect([clipEndSec(music), sound.trackId]).toEqual([45, 'a2']);
});

test('a clip in the hand is found on the track that it is over, and not where it was', () => {
  const edit = newEditor();
  const held = edit.insert('film', 4);
  edit.insert('film', 6);
  const { store } = edit;
  const move = beginMove(store.project, held, [held]);
  const startsAfter = (shiftSec: number, trackId: string) => {
    store.gesture.edit('move clips', () => moveClips(store.project, move, shiftSec, trackId));
    // The index is asked again after each edit, since it must follow the clip while the gesture is
    // still open, before any drop.
    return ['v1', 'v2'].map((id) =>
      store
        .index()
        .clipsOnTrack(id)
        .map(({ timelineStartSec }) => timelineStartSec),
    );
  };
  expect(startsAfter(1, 'v2')).toEqual([[4], [1]]);
  expect(startsAfter(2, 'v2')).toEqual([[4], [2]]);
  // Back on v1 the held clip must be listed by its new time, after the clip at 4, and v2 must be
  // empty again.
  expect(startsAfter(20, 'v1')).toEqual([[4, 20], []]);
});
