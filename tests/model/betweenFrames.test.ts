/*
 * Deals with cuts that lie between two frames, where the playhead can only stop slightly after the
 * real cut. The tests jump to such cuts and then cut, cut back, delete or place photos, and check
 * that no sliver shorter than a frame is left and that the right picture shows. The last group
 * compares the visible layers before and after cutting. Most checks read the layout of a track as
 * start and end seconds.
 */
import { describe, expect, test } from 'vitest';
import { pictureLayersAt } from '#shared/compose/pictureLayers';
import { clipEndSec } from '#shared/speed/clipTime';
import { jumpToCut } from '#window/actions/playbackActions';
import { cutBackAction } from '#window/state/ops/cut/cutBack';
import { deleteFlagged } from '#window/state/ops/marks/flags';
import { setEdgeTransition } from '#window/state/ops/transitions/edges';
import { type Editor, newEditor } from '../support/editor';

const FRAME = 1 / 30;

/** Three movies that are no whole number of frames long. */
function threeMovies(): { edit: Editor; ids: string[] } {
  const edit = newEditor();
  // The clips follow each other, so the cuts lie at 4.01 and 8.03. In frames that is 120.3 and
  // 240.9, and the first frames after them are 121 and 241.
  const ids = [4.01, 4.02, 4].map((lengthSec) => edit.insert('movie', lengthSec));
  edit.select();
  edit.playhead(0);
  return { edit, ids };
}

const shownAt = (edit: Editor, sec: number) =>
  pictureLayersAt(edit.store.project, sec).map(({ clip }) => clip.id);
const lengths = (edit: Editor) =>
  edit.store.project.clips.map((clip) => clipEndSec(clip) - clip.timelineStartSec);

describe('at the first frame after a cut that lies between two', () => {
  test('Next Cut stops, and the new clip shows', () => {
    const { edit, ids } = threeMovies();
    // Stops at frame 121, which is 4.0333 and not 4.01. One frame earlier, at 4, the first clip
    // still shows.
    jumpToCut(edit, true);
    expect(shownAt(edit, edit.store.playheadSec)).toEqual([ids[1]]);
    expect(shownAt(edit, edit.store.playheadSec - FRAME)).toEqual([ids[0]]);
    jumpToCut(edit, true);
    expect(shownAt(edit, edit.store.playheadSec)).toEqual([ids[2]]);
    jumpToCut(edit, false);
    expect(shownAt(edit, edit.store.playheadSec)).toEqual([ids[1]]);
  });

  test('a cut is there already', () => {
    const { edit } = threeMovies();
    jumpToCut(edit, true);
    const before = edit.text();
    // The playhead is 0.0233 after the real cut, less than a frame. Cutting there would split off
    // a piece too short to be seen, so nothing changes and nothing is said.
    edit.cut();
    edit.cut('all');
    expect(edit.text()).toBe(before);
    expect(edit.said()).toEqual([]);
  });

  test('cutting back takes all of the clip before it', () => {
    const { edit, ids } = threeMovies();
    jumpToCut(edit, true);
    jumpToCut(edit, true);
    // The playhead is at 8.0333. The whole second clip goes, from 4.01 to 8.03, and the third
    // moves up to 4.01.
    cutBackAction(edit.store, edit.timeline, edit.clock, 'selected');
    expect(edit.store.clipsOnTrack('v1').map(({ id }) => id)).toEqual([ids[0], ids[2]]);
    expect(edit.layout('v1')).toBe('0-4.01 4.01-8.01');
    expect(shownAt(edit, edit.store.playheadSec)).toEqual([ids[2]]);
  });

  test('the playhead stays on its picture when a clip before it goes', async () => {
    // After the delete the remaining cut lies elsewhere between two frames. With 4.02 the playhead
    // would go from 8.0333 to 4.0133; the nearest frame is at 4, where the clip before the cut
    // still shows, so plain rounding would give the wrong picture.
    for (const lengthSec of [4.01, 4.02, 4.005, 4.03]) {
      const edit = newEditor();
      const ids = [lengthSec, 4.01, 4].map((sec) => edit.insert('movie', sec));
      edit.playhead(0);
      jumpToCut(edit, true);
      jumpToCut(edit, true);
      edit.select(ids[0] as string);
      await edit.delete({ ripple: true });
      expect(shownAt(edit, edit.store.playheadSec)).toEqual([ids[2]]);
    }
  });

  test('a flag means the cut', () => {
    const { edit, ids } = threeMovies();
    // The flags lie at 4.0333 and 8.0333. Taken literally, they would leave 0.0233 seconds of the
    // second clip and take a bit of the third; the layout shows that the cuts at 4.01 and 8.03 are
    // used.
    const flags = [true, true].map(() => {
      jumpToCut(edit, true);
      return edit.store.playheadSec;
    });
    edit.store.changeView({ flags });
    deleteFlagged(edit.store, edit.timeline, edit.clock);
    expect(edit.store.clipsOnTrack('v1').map(({ id }) => id)).toEqual([ids[0], ids[2]]);
    expect(edit.layout('a1')).toBe('0-4.01 4.01-8.01');
  });
});

test('a photo that is as long as a gap, but for half a frame, fills it and leaves the next picture alone', () => {
  const edit = newEditor();
  edit.insert('movie', 4.01, 0);
  const next = edit.insert('movie', 4, 8);
  // The gap lasts 3.99 seconds, so a photo of 4 would reach 0.01 into the next movie. It ends at 8
  // instead, and that movie keeps its first frame.
  edit.insert('photo', 4, 4.01, 'v1');
  expect(edit.layout('v1')).toBe('0-4.01 4.01-8 8-12');
  expect(edit.clip(next).sourceInSec).toBe(0);
});

test('what a photo would leave of a clip for a frame goes, and the photo lasts until the next one', () => {
  const edit = newEditor();
  edit.insert('film', 4.03, 0);
  edit.insert('film', 4, 4.03);
  // The photo would leave 4 to 4.03 of the film under it. That is less than a frame of 0.0333, so
  // the photo is extended to 4.03.
  edit.insert('photo', 4, 0, 'v1');
  expect(edit.layout('v1')).toBe('0-4.03 4.03-8.03');
  expect(Math.min(...lengths(edit))).toBeGreaterThan(4);
});

describe('a cut changes nothing that is seen', () => {
  // Looks at 40 moments, 0.2 seconds apart. Clip ids are left out because a cut may change them
  // without changing the picture, and rounding hides floating-point noise.
  const pictures = (edit: Editor) =>
    Array.from({ length: 40 }, (_, at) =>
      pictureLayersAt(edit.store.project, at / 5).map(({ asset, sourceSec, opacity }) => [
        asset.id,
        Number(sourceSec.toFixed(6)),
        Number(opacity.toFixed(6)),
      ]),
    );

  test('in a transition, which needs its clips whole', () => {
    const edit = newEditor();
    edit.insert('film', 4);
    const later = edit.insert('film', 4.1);
    edit.store.edit(() =>
      setEdgeTransition(edit.store.project, [later], 'in', { kind: 'crossfade', durationSec: 2 }),
    );
    const before = pictures(edit);
    // At all three places both kinds of cut are refused, so pictures and layout stay as they were.
    // At 6.5, further from the join, the cut is made.
    for (const sec of [3.5, 4.5, 5.5]) {
      edit.playhead(sec);
      edit.cut();
      edit.cut('all');
      expect(pictures(edit)).toEqual(before);
    }
    expect(edit.layout('v1')).toBe('0-4 4-8.1');
    expect(edit.said().at(-1)).toMatch(/^Cut: a transition needs this part of the clip whole\./);
    edit.playhead(6.5);
    edit.cut();
    expect([edit.layout('v1'), pictures(edit)]).toEqual(['0-4 4-6.5 6.5-8.1', before]);
  });

  test('in a clip that is played in samples, which is cut between two of them', () => {
    const edit = newEditor();
    edit.insert('film', 120);
    // 120 seconds at speed 20 last 6 on the timeline. The cuts asked for at 2.4 and 5.9 end up at
    // 2 and 5, so that each part goes on playing the same samples.
    edit.store.setSpeedForSelected(20);
    const before = pictures(edit);
    edit.playhead(2.4);
    edit.cut();
    edit.playhead(5.9);
    edit.cut();
    expect([edit.layout('v1'), pictures(edit)]).toEqual(['0-2 2-5 5-6', before]);
  });
});
