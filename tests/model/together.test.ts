/*
 * Checks that the picture and the sound of a movie stay together through deleting, speed changes,
 * moving, replacing and trimming, and that neither harms other clips on the way. An inserted movie
 * fills v1 and a1 alike, while photos and films bring no sound. Results are read as one string per
 * track with the start and end of each clip. Where that does not tell enough, outOfStep has to
 * answer null for the whole project.
 */
import { describe, expect, test } from 'vitest';
import { withLinked } from '#window/state/ops/clips/links';
import { cutBackAction } from '#window/state/ops/cut/cutBack';
import { slidText, trimmedText } from '#window/state/ops/drag/soundAlone';
import { stretchToEnd } from '#window/state/ops/drag/stretch';
import { addEventAtPlayhead } from '#window/state/ops/events/commands';
import { resizeCrossfadeSide } from '#window/state/ops/transitions/crossfadeSides';
import { type Editor, newEditor } from '../support/editor';
import { outOfStep } from '../support/faults';

const layouts = (edit: Editor, ...trackIds: string[]) => trackIds.map((id) => edit.layout(id));

/** Two movies of 8 s with something silent between them. */
function silentBetween(media: 'photo' | 'film') {
  // The clips lie at 0 to 8, 8 to 13 and 13 to 21, so a1 has a hole of 5 s under the middle one.
  // That clip is left selected for the tests to act on.
  const edit = newEditor();
  edit.insert('movie', 8);
  const between = edit.insert(media, 5);
  const last = edit.insert('movie', 8);
  edit.select(between);
  return { edit, between, last };
}

describe('what follows a silent clip takes its sound along', () => {
  test('when the clip is ripple deleted', async () => {
    const { edit } = silentBetween('photo');
    await edit.delete({ ripple: true });
    expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 8-16', '0-8 8-16']);
  });

  test('when the clip plays faster or slower', () => {
    const { edit } = silentBetween('film');
    edit.playhead(9);
    // Five seconds at double speed take 2.5, so the last movie starts at 10.5 on both tracks. At
    // half speed they take 10, and it starts at 18.
    edit.store.setSpeedForSelected(2);
    expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 8-10.5 10.5-18.5', '0-8 10.5-18.5']);
    edit.store.setSpeedForSelected(0.5);
    expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 8-18 18-26', '0-8 18-26']);
  });

  test('when the clip is cut back', () => {
    const { edit } = silentBetween('photo');
    edit.playhead(11);
    // The photo loses what lies between its start at 8 and the playhead at 11. The 2 s that remain
    // end at 10.
    cutBackAction(edit.store, edit.timeline, edit.clock, 'selected');
    expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 8-10 10-18', '0-8 10-18']);
  });

  test('as far as other sounds leave room, with all that follows on its track', async () => {
    const { edit } = silentBetween('photo');
    // This song ends at 10, so the last movie's sound can move by 3 s and not by 5. Its picture
    // stops there too and leaves a gap on v1, and the song at 30 moves by the same 3 s to 27.
    edit.insert('song', 2, 8, 'a1');
    edit.insert('song', 4, 30, 'a1');
    edit.select(edit.store.clipsOnTrack('v1')[1]?.id ?? '');
    await edit.delete({ ripple: true });
    expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 10-18', '0-8 8-10 10-18 27-31']);
  });
});

test('a gap that sound fills stays, and the status line says why', async () => {
  const { edit, between } = silentBetween('photo');
  // The song fills the whole hole from 8 to 13, so the sound of the last movie cannot move at all
  // and its picture has to stay with it.
  edit.insert('song', 5, 8, 'a1');
  edit.select(between);
  await edit.delete({ ripple: true });
  expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 13-21', '0-8 8-13 13-21']);
  expect(edit.said()).toEqual([expect.stringMatching(/^Deleted 1 clip\. The gap stays: /)]);
});

test('a movie whose start a photo hides goes with its sound, and what follows with both', async () => {
  const edit = newEditor();
  const movie = edit.insert('movie', 8);
  edit.insert('movie', 8);
  // The photo hides the first 2 s, so the picture runs from 2 to 8 while its sound still starts at
  // 0. The ripple closes the 6 s of the picture, which takes the next movie from 8 to 2.
  edit.insert('photo', 2, 0, 'v1');
  edit.select(movie);
  await edit.delete({ ripple: true });
  expect(layouts(edit, 'v1', 'a1')).toEqual(['0-2 2-10', '2-10']);
});

test('b-roll that is dragged over speech leaves the words alone', () => {
  const edit = newEditor();
  edit.insert('movie', 8);
  const broll = edit.insert('movie', 3);
  // The speech holds a1 at this time, so the sound that comes along goes to a2.
  edit.move(broll, 4, 'v2');
  expect(layouts(edit, 'v2', 'v1', 'a1', 'a2')).toEqual(['4-7', '0-8', '0-8', '4-7']);
  edit.move(broll, 20, 'v1');
  // The pictures overlap from 7 to 8 and part in the middle, at 7.5. Both sounds keep their full
  // length, since they lie on separate tracks.
  edit.move(broll, 7, 'v1');
  expect(layouts(edit, 'v1', 'a1', 'a2')).toEqual(['0-7.5 7.5-10', '0-8', '7-10']);
});

describe('a shot that is replaced', () => {
  function threeShots() {
    const edit = newEditor();
    const shots = [8, 3, 8].map((sec) => edit.insert('movie', sec));
    // The song lies under all three shots on a2 and shows whether a sound that has nothing to do
    // with them gets cut.
    edit.insert('song', 19, 0, 'a2');
    edit.insert('film', 3, 30);
    return { edit, shots };
  }

  test('takes its own sound along when the new one brings sound, and no other', () => {
    const { edit, shots } = threeShots();
    edit.select();
    // The shot lands inside the first one and splits it into 0 to 2 and 5 to 8, the sound
    // likewise. The place it left, from 8 to 11, stays empty.
    edit.move(shots[1] as string, 2, 'v1');
    expect(layouts(edit, 'v1', 'a1', 'a2')).toEqual(['0-2 2-5 5-8 11-19 30-33', '0-2 2-5 5-8 11-19', '0-19']);
    expect(outOfStep(edit.store.project)).toBeNull();
    const [, , right] = edit.store.clipsOnTrack('v1');
    // The right half must be linked to its own sound alone. If both halves still shared one link,
    // four clips would come back.
    expect(withLinked(edit.store.project, right as (typeof edit.store.project.clips)[0])).toHaveLength(2);
  });

  test('leaves its sound to a silent film, and to one from the bin', () => {
    const { edit } = threeShots();
    const film = edit.store.clipsOnTrack('v1').at(-1)?.id as string;
    edit.select();
    edit.move(film, 8, 'v1');
    expect(layouts(edit, 'v1', 'a1')).toEqual(['0-8 8-11 11-19', '0-8 8-11 11-19']);
    // On a1 the only new cut is at 4, where the right half begins and needs a sound of its own. Up
    // to there the old sound plays on under the new picture.
    edit.insert('movie', 3, 1, 'v1');
    expect(layouts(edit, 'v1', 'a1', 'a2')).toEqual(['0-1 1-4 4-8 8-11 11-19', '0-4 4-8 8-11 11-19', '0-19']);
  });
});

test('both halves of a picture keep their sound when a photo is laid over its middle', async () => {
  const edit = newEditor();
  const movie = edit.insert('movie', 10);
  edit.insert('photo', 2, 4, 'v1');
  expect(layouts(edit, 'v1', 'a1')).toEqual(['0-4 4-6 6-10', '0-6 6-10']);
  // The id stays with the left half, so its picture from 0 to 4 goes with the sound from 0 to 6
  // that ran on under the photo. The right half is left whole.
  edit.select(movie);
  await edit.delete();
  expect(layouts(edit, 'v1', 'a1')).toEqual(['4-6 6-10', '6-10']);
});

describe('a picture that starts later than its sound stays in step', () => {
  function halfHidden() {
    const edit = newEditor();
    const movie = edit.insert('movie', 10, 4);
    // The photo hides 4 to 6, so the picture starts at 6 and its sound at 4. A change that treats
    // both starts as equal would pull them apart by 2 s.
    edit.insert('photo', 2, 4, 'v1');
    edit.select(movie);
    edit.playhead(8);
    return { edit, movie };
  }

  test.each<{ how: string; change: (edit: Editor, movie: string) => unknown }>([
    { how: 'at another speed', change: (edit) => edit.store.setSpeedForSelected(2) },
    { how: 'slowed down', change: (edit) => edit.store.setSpeedForSelected(0.5) },
    {
      how: 'with a speed event',
      change: (edit) => {
        addEventAtPlayhead(edit.store);
        edit.store.setSpeedForSelected(3);
      },
    },
    {
      how: 'stretched',
      change: (edit, movie) => {
        // Both ids of the linked pair are handed over, so that the sound is stretched with its
        // picture.
        const clipIds = withLinked(edit.store.project, edit.clip(movie)).map(({ id }) => id);
        edit.store.edit(() => stretchToEnd(edit.store.project, movie, clipIds, 10) !== null);
      },
    },
  ])('$how', ({ change }) => {
    const { edit, movie } = halfHidden();
    const before = edit.text();
    change(edit, movie);
    // Otherwise a change that did nothing would pass as well.
    expect(edit.text()).not.toBe(before);
    expect(outOfStep(edit.store.project)).toBeNull();
  });
});

test('a picture that Fit has made shorter than a frame is beside its sound again at speed 1', () => {
  const edit = newEditor();
  const movie = edit.insert('movie', 8);
  edit.insert('photo', 7.9, 0, 'v1');
  edit.insert('film', 90);
  // The photo leaves 0.1 s of the picture, from 7.9 to 8. Squeezing 98 s into 10 makes that about
  // 0.01 s, less than a third of a frame, and the way back to speed 1 must still find the right
  // place beside the sound.
  edit.store.fitTimelineToLimit(10);
  edit.select(movie);
  edit.playhead(edit.clip(movie).timelineStartSec);
  edit.store.setSpeedForSelected(1);
  expect(edit.layout('a1')).toBe('0-8');
  expect(outOfStep(edit.store.project)).toBeNull();
});

test("a sound that joins nothing gets no fade when its picture's cross fade is pulled", () => {
  const edit = newEditor();
  edit.insert('film', 6);
  const movie = edit.insert('movie', 6);
  const { project } = edit.store;
  edit.clip(movie).transitionIn = { kind: 'crossfade', durationSec: 1 };
  // The cross fade of 1 s lies half on each side of the join. The left side shrinks to 0.2 and the
  // right keeps 0.5, which makes 0.7. The film is silent, so the movie's sound has nothing before
  // it to fade from.
  resizeCrossfadeSide(project, movie, 'left', 0.2, 30);
  const [, sound] = withLinked(project, edit.clip(movie));
  expect([edit.clip(movie).transitionIn?.durationSec, sound?.transitionIn]).toEqual([
    expect.closeTo(0.7),
    undefined,
  ]);
});

test('a sound that is dragged or trimmed alone is told by how much it has left its picture', () => {
  const edit = newEditor();
  edit.insert('movie', 5.01, 0);
  const movie = edit.insert('movie', 10, 5);
  const { project } = edit.store;
  const sound = edit.store.clipsOnTrack('a1')[1]?.id ?? '';
  edit.select(movie);
  edit.move(sound, 5.51);
  expect(slidText(project, [sound])).toBe('The sound now plays 0.50 s after its picture.');
  expect(trimmedText(project, [sound], 'start')).toBe('The sound now starts 0.50 s after its picture.');
  edit.move(sound, 5);
  expect(slidText(project, [sound])).toBe('The sound is in step with its picture.');
  // With the picture among the dragged clips there is nothing to tell, and neither is there when
  // the end of the sound is trimmed, which leaves its start alone.
  expect([slidText(project, [sound, movie]), trimmedText(project, [sound], 'end')]).toEqual([null, null]);
});
