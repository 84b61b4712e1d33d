/*
 * Cuts stretches of time out of an edit and closes the gap, by given times or back from the
 * playhead to the cut before it. The layouts of three tracks are compared before and after, as
 * text. The last test checks the cut points that jumps and cutting back have to agree on.
 */
import { expect, test } from 'vitest';
import { cutPoints, nextCutAfter, prevCutBefore } from '#window/state/ops/clips/cutPoints';
import { cutBackAction } from '#window/state/ops/cut/cutBack';
import { deleteTimeRange } from '#window/state/ops/cut/deleteRange';
import { aClip, aProject } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';
import { outOfStep } from '../support/faults';

const layouts = (edit: Editor) => ['v1', 'a1', 'a2'].map((id) => edit.layout(id));

test('a stretch cut out of the edit takes pieces of every clip in it', () => {
  const edit = newEditor();
  edit.insert('movie', 10, 0);
  edit.insert('movie', 10, 10);
  // The times may come in either order. From 8 to 12 s, two pictures and two sounds each lose a
  // piece, which makes 4 removed; the second movie and its sound move, which makes 2 shifted.
  expect(deleteTimeRange(edit.store.project, 12, 8).result).toMatchObject({
    removed: 4,
    shifted: 2,
    widthSec: 4,
  });
  expect(layouts(edit)).toEqual(['0-8 8-16', '0-8 8-16', '']);
  expect(edit.store.clipsOnTrack('v1')[1]?.sourceInSec).toBe(2);
  expect(deleteTimeRange(edit.store.project, 3, 3).result.widthSec).toBe(0);
});

test('locked tracks and tracks that were not asked for stay as they are', () => {
  const withMusic = () => {
    const edit = newEditor();
    edit.insert('movie', 10, 3);
    edit.insert('song', 30, 0, 'a2');
    return edit;
  };
  const all = withMusic();
  // The movie from 3 to 13 s lies wholly inside and disappears, while the song loses 12 of its 30
  // s.
  deleteTimeRange(all.store.project, 2, 14);
  expect(layouts(all)).toEqual(['', '', '0-2 2-18']);
  const locked = withMusic();
  for (const track of locked.store.project.tracks) track.locked = track.id === 'a2';
  deleteTimeRange(locked.store.project, 4, 6);
  expect(layouts(locked)).toEqual(['3-4 4-11', '3-4 4-11', '0-30']);
  const chosen = withMusic();
  deleteTimeRange(chosen.store.project, 4, 7, new Set(['v1', 'a1']));
  expect(layouts(chosen)).toEqual(['3-4 4-10', '3-4 4-10', '0-30']);
});

test('cutting back removes what lies between the last cut and the playhead, on the tracks of the clip', () => {
  const edit = newEditor();
  edit.insert('movie', 10, 0);
  edit.insert('song', 30, 0, 'a2');
  edit.select();
  edit.playhead(2);
  edit.cut();
  // Lies between two frames: 5.01 s is frame 150.3. The cut is made at frame 150, so exactly 3.00
  // s are removed and not 3.01.
  edit.store.playheadSec = 5.01;
  edit.said();
  cutBackAction(edit.store, edit.timeline, edit.clock, 'selected');
  expect(layouts(edit)).toEqual(['0-2 2-7', '0-2 2-7', '0-30']);
  expect(edit.store.playheadSec).toBe(2);
  expect(edit.said()).toEqual(['Cut and delete back: removed 3.00 s and closed the gap. Z undoes it.']);

  edit.playhead(4);
  // With all tracks, the song gives up 2 to 4 s too; before, it was left whole because only the
  // selected clip's tracks were cut.
  cutBackAction(edit.store, edit.timeline, edit.clock, 'all');
  expect(layouts(edit)).toEqual(['0-2 2-5', '0-2 2-5', '0-2 2-28']);
});

test('cutting back takes a film that was laid over the talk along with its sound', () => {
  const edit = newEditor();
  edit.insert('movie', 20, 0);
  edit.insert('movie', 3, 8, 'v1');
  edit.select(edit.store.clipsOnTrack('v1')[0]?.id ?? '');
  edit.playhead(3);
  edit.cut();
  edit.playhead(10);
  edit.select(edit.store.clipsOnTrack('a1')[1]?.id ?? '');
  // The film's sound lies on a2, since a1 is taken. The selected sound begins at 3 s, yet the
  // prior cut is the film's start at 8 s, so 8 to 10 s go. The film's sound has to lose them too,
  // or it would no longer match its picture.
  expect(layouts(edit)).toEqual(['0-3 3-8 8-11 11-20', '0-3 3-11 11-20', '8-11']);
  edit.said();
  cutBackAction(edit.store, edit.timeline, edit.clock, 'selected');
  expect(layouts(edit)).toEqual(['0-3 3-8 8-9 9-18', '0-3 3-8 8-9 9-18', '8-9']);
  expect(outOfStep(edit.store.project)).toBeNull();
});

test('cutting back says why it can not', () => {
  const edit = newEditor();
  // Each call meets a different obstacle: an empty edit, a playhead with no cut before it, and
  // locked tracks.
  const cutBack = (mode: 'selected' | 'all') => cutBackAction(edit.store, edit.timeline, edit.clock, mode);
  cutBack('selected');
  edit.insert('film', 10, 0);
  cutBack('all');
  edit.playhead(5);
  for (const track of edit.store.project.tracks) track.locked = true;
  const before = edit.text();
  cutBack('all');
  expect(edit.text()).toBe(before);
  expect(edit.said()).toEqual([
    'Cut and delete back: no clip is selected or under the playhead.',
    'Cut all and delete back: there is no cut before the playhead.',
    'Cut all and delete back: nothing on an unlocked track lies between the prior cut and the playhead.',
  ]);
});

test('a jump to a cut between two frames goes to the first frame that shows it, and never stays where it is', () => {
  const frame = 1 / 30;
  const project = aProject([
    aClip({ sourceOutSec: 10 + frame / 4 }),
    aClip({ trackId: 'v2', sourceOutSec: 10.3 * frame }),
  ]);
  const frames = (...secs: (number | null)[]) => secs.map((sec) => sec && Math.round(sec * 30));
  expect(frames(...cutPoints(project))).toEqual([0, 11, 301]);
  expect(
    frames(nextCutAfter(project, 0), nextCutAfter(project, 11 * frame), nextCutAfter(project, 301 * frame)),
  ).toEqual([11, 301, null]);
  // From frame 11 the real cut at 10.3 lies earlier, but going there would land on frame 11 again,
  // so the jump goes on to 0.
  expect(frames(prevCutBefore(project, 11 * frame), prevCutBefore(project, 12 * frame))).toEqual([0, 11]);
});
