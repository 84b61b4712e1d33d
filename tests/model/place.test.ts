/*
 * Moves clips and trims their edges by plain numbers, and checks where they and their linked
 * sounds end up. Each test begins with two ten-second movies at 0 and 20 s, though some replace
 * that edit with their own. The operations change the project directly and answer with a result, a
 * reached time or null.
 */
import { beforeEach, expect, test } from 'vitest';
import { moveClipTo, trimClipEdge } from '#window/state/ops/drag/byNumbers';
import { anEvent } from '../support/documents';
import { type Editor, newEditor } from '../support/editor';

/** An edit of the same ten seconds with their sound, twice. */
let edit: Editor;
let first: string;
let second: string;

beforeEach(() => {
  edit = newEditor();
  first = edit.insert('movie', 10, 0);
  second = edit.insert('movie', 10, 20);
});

const layouts = () => [edit.layout('v1'), edit.layout('a1')];

test('a clip that is moved over the end of another cross fades with it, its sound too', () => {
  // The clips overlap from 9 to 10 s. The cut goes to the middle, 9.5 s, and the fade lasts the
  // whole overlapping second.
  expect(moveClipTo(edit.store.project, second, 9)).toEqual({ ok: true });
  expect(layouts()).toEqual(['0-9.5 9.5-19', '0-9.5 9.5-19']);
  expect(edit.clip(second).transitionIn).toMatchObject({ kind: 'crossfade', durationSec: 1 });
});

test.each([
  ['on a frame', 299 / 30],
  ['between two frames', 9.9912],
])('a time from a rounded answer joins the clip before, which ends %s', (_, endSec) => {
  edit = newEditor();
  edit.insert('movie', endSec, 0);
  const next = edit.insert('movie', 10, 20);
  // Rounding to milliseconds turns 9.9912 into 9.991, which would overlap the clip before by 0.2
  // ms; the move has to land on the exact end instead.
  moveClipTo(edit.store.project, next, Math.round(endSec * 1000) / 1000);
  expect(edit.clip(next).timelineStartSec).toBeCloseTo(endSec, 9);
});

test('a sound slides alone, and no clip is moved before the start', () => {
  edit = newEditor();
  const picture = edit.insert('movie', 10, 20);
  const [sound] = edit.store.clipsOnTrack('a1');
  moveClipTo(edit.store.project, sound?.id as string, 18);
  expect(layouts()).toEqual(['20-30', '18-28']);
  // The sound now leads its picture by 2 s, so it reaches 0 first and stops the picture at 2 s.
  moveClipTo(edit.store.project, picture, -4);
  expect(layouts()).toEqual(['2-12', '0-10']);
});

test.each<[string, string | undefined, string]>([
  ['a track of the other kind', 'a2', 'track a2 is audio, the clip is on a video track'],
  ['no track', 'v9', 'no track v9'],
  ['a locked track', 'v2', 'track v2 is locked'],
])('a move to %s is refused', (_, trackId, why) => {
  const { project } = edit.store;
  for (const track of project.tracks) track.locked = track.id === 'v2';
  const before = edit.text();
  expect(moveClipTo(project, second, 0, trackId)).toEqual({ ok: false, why });
  expect(edit.text()).toBe(before);
});

test('a locked partner holds a clip, and another track of its kind takes it alone', () => {
  const { project } = edit.store;
  expect(moveClipTo(project, second, 5, 'v2')).toEqual({ ok: true });
  expect([edit.layout('v1'), edit.layout('v2')]).toEqual(['0-10', '5-15']);
  for (const track of project.tracks) track.locked = track.kind === 'audio';
  const why = 'the clip (or a linked partner) is on a locked track';
  expect(moveClipTo(project, second, 20)).toEqual({ ok: false, why });
});

test('an edge goes as far as its file, its neighbours and one frame allow, with its sound', () => {
  const { project } = edit.store;
  expect(trimClipEdge(project, second, 'start', 25)).toBe(25);
  expect(edit.clip(second).sourceInSec).toBe(5);
  // Each trim starts from the last one's result. The file has nothing before its first second, so
  // the edge stops at 20 s, where the source begins.
  expect(trimClipEdge(project, second, 'start', 2)).toBe(20);
  expect(trimClipEdge(project, first, 'end', 15)).toBe(10);
  expect(trimClipEdge(project, first, 'end', 4)).toBe(4);
  expect(layouts()).toEqual(['0-4 20-30', '0-4 20-30']);
  // At least one frame stays, so the start halts 1/30 s before the end at 4 s.
  expect(trimClipEdge(project, first, 'start', 9)).toBeCloseTo(4 - 1 / 30, 9);
  expect(trimClipEdge(project, 'gone', 'start', 9)).toBeNull();
});

test('events keep their time while the start is trimmed past them and back', () => {
  const { project } = edit.store;
  edit.clip(first).events.push(anEvent(6, 1));
  // An event at 6 s reads 4 after a start at 2 s and -2 after one at 8 s. The negative offset is
  // kept, so pulling the start back to 0 restores 6.
  const offsets = [2, 8, 0].map((sec) => {
    trimClipEdge(project, first, 'start', sec);
    return edit.clip(first).events[0]?.atSec;
  });
  expect(offsets).toEqual([4, -2, 6]);
});
