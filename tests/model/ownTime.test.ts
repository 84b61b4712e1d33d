/*
 * Checks how much of a highlight's own animation has played at given times while its clip is cut,
 * moved, covered, trimmed, shortened or sped up. Each test lays the same light over a talk, edits
 * it in the support editor and reads the shares back with played. Steps build on the layout the
 * earlier ones left, so their order matters.
 */
import { expect, test } from 'vitest';
import { ownTimeOf } from '#shared/compose/ownTime';
import { clipContains } from '#shared/project/clips';
import { clipEndSec } from '#shared/speed/clipTime';
import { cutBackToPriorCut } from '#window/state/ops/cut/cutBack';
import { deleteFlaggedArea } from '#window/state/ops/cut/deleteRange';
import { trimClipEdge } from '#window/state/ops/drag/byNumbers';
import { speedUpRanges } from '#window/state/ops/speed/speedUp';
import { type Editor, newEditor } from '../support/editor';

// A light stands for all that plays an animation of its own.

/** A light from 2 to 8 s over a talk. */
function lightOverTalk(): Editor {
  const edit = newEditor();
  edit.insert('movie', 20, 0);
  edit.insert('highlight', 6, 2, 'v2');
  return edit;
}

/** How much of the animation has played at these times; null where nothing of it is seen. */
function played({ store }: Editor, secs: readonly number[]): (number | null)[] {
  // Measures from the start of the animation, not of the piece. With an animation from 2 to 8 s,
  // 3.5 s gives 1.5 / 6 = 0.25. A clip's end is not part of it, so 8 s gives null.
  return secs.map((sec) => {
    const clip = store.clipsOnTrack('v2').find((one) => clipContains(one, sec));
    if (!clip) return null;
    const { startSec, durSec } = ownTimeOf(clip);
    return Number(((sec - startSec) / durSec).toFixed(4));
  });
}

function cutAt(edit: Editor, ...secs: number[]): void {
  for (const sec of secs) {
    edit.playhead(sec);
    edit.cut('all');
  }
}

/** Where the track's clips begin and end, the animation begins and ends, and nowhere does it jump or change its pace. */
function expectOnceAndEvenly(edit: Editor): void {
  const clips = edit.store.clipsOnTrack('v2');
  const startSec = clips[0]?.timelineStartSec ?? 0;
  const lengthSec = clipEndSec(clips.at(-1) as (typeof clips)[0]) - startSec;
  // Fifty shares from 0 to 0.98; the very end would read as null. A gap between pieces reads as
  // null too and fails the comparison.
  const shares = Array.from({ length: 50 }, (_, at) => at / 50);
  const secs = shares.map((share) => startSec + share * lengthSec);
  for (const [at, share] of played(edit, secs).entries()) expect(share).toBeCloseTo(shares[at] as number, 3);
}

test('a cut changes nothing in it, also once a piece is moved away, covered in part or pulled out again', () => {
  const edit = lightOverTalk();
  cutAt(edit, 4, 5);
  expect(played(edit, [1, 2, 3.5, 4, 5.5, 7.4, 8])).toEqual([null, 0, 0.25, 0.3333, 0.5833, 0.9, null]);
  const [, middle, last] = edit.store.clipsOnTrack('v2') as { id: string }[];
  edit.select();
  edit.move(last?.id ?? '', 12);
  expect(played(edit, [4.5, 5, 12, 13.5])).toEqual([0.4167, null, 0.5, 0.75]);
  // Splits the moved piece at 13 to 14 s. What shows at 14.4 s is the old 7.4 s, hence 0.9.
  edit.insert('film', 1, 13, 'v2');
  expect(played(edit, [12, 14.4])).toEqual([0.5, 0.9]);
  edit.store.edit(() => trimClipEdge(edit.store.project, middle?.id ?? '', 'end', 6) !== null);
  expect(played(edit, [4.5, 5.5])).toEqual([0.4167, 0.5833]);
});

test('a piece that plays on over the single frame that is left of the next one changes nothing in it', () => {
  const edit = lightOverTalk();
  cutAt(edit, 4, 5);
  // Leaves one frame of the last piece before the film, which the middle piece takes over by
  // ending at 5.033 s.
  edit.insert('film', 1, 5 + 1 / 30, 'v2');
  expect(edit.layout('v2')).toBe('2-4 4-5.033 5.033-6.033 6.033-8');
  expect(played(edit, [3, 4.5, 7])).toEqual([0.1667, 0.4167, 0.8333]);
});

test('a piece that is dragged over another clip fades into it without a jump of its own', () => {
  const edit = lightOverTalk();
  edit.insert('film', 4, 20, 'v2');
  cutAt(edit, 5);
  const [, right] = edit.store.clipsOnTrack('v2') as { id: string }[];
  edit.select();
  // The overlap from 23 to 24 s is divided at its middle, so the piece enters half a second late,
  // at the old 5.5 s: 3.5 / 6 = 0.5833.
  edit.move(right?.id ?? '', 23);
  expect(edit.layout('v2')).toBe('2-5 20-23.5 23.5-26');
  expect(played(edit, [23.5, 25])).toEqual([0.5833, 0.8333]);
});

test('time that is taken out or sped up below it leaves it playing once and evenly, as does a pull at its edge', () => {
  const edit = lightOverTalk();
  deleteFlaggedArea(edit.store, { startSec: 3, endSec: 4 });
  const ranges = [4, 5].map((startSec) => ({ startSec, endSec: startSec + 0.5 }));
  // One second is deleted and two half seconds shrink to 0.1 s each: 8 - 1 - 0.8 = 6.2, still in
  // one clip.
  edit.store.edit(() => speedUpRanges(edit.store.project, ranges, 5).result.clips > 0);
  expect(edit.layout('v2')).toBe('2-6.2');
  expectOnceAndEvenly(edit);

  cutAt(edit, 3, 4, 5);
  for (const range of [
    { startSec: 2.5, endSec: 2.8 },
    { startSec: 3, endSec: 3.5 },
  ]) {
    deleteFlaggedArea(edit.store, range);
    expectOnceAndEvenly(edit);
  }
  const last = edit.store.clipsOnTrack('v2').at(-1)?.id ?? '';
  for (const sec of [9, 3.5]) {
    edit.store.edit(() => trimClipEdge(edit.store.project, last, 'end', sec) !== null);
    expectOnceAndEvenly(edit);
  }
});

test('cutting back takes away its beginning, or that of a piece, and the rest plays on as it did', () => {
  const edit = lightOverTalk();
  const cutBack = () => cutBackToPriorCut(edit.store, 'selected');
  edit.playhead(4);
  cutBack();
  expect([edit.layout('v2'), played(edit, [2, 5])]).toEqual(['2-6', [0.3333, 0.8333]]);
  cutAt(edit, 3);
  edit.playhead(4);
  // Takes out 3 to 4 s, so the second piece enters at the old 6 s: 4 / 6 = 0.6667.
  cutBack();
  expect([edit.layout('v2'), played(edit, [2, 2.9, 3, 4.5])]).toEqual([
    '2-3 3-5',
    [0.3333, 0.4833, 0.6667, 0.9167],
  ]);
});

test('pieces in projects from before each play all of it, as they did', () => {
  const edit = lightOverTalk();
  cutAt(edit, 5);
  // Without cutAway each piece runs a whole animation. The next cut then divides the run of the
  // piece from 5 to 8 s at its half.
  for (const clip of edit.store.project.clips) delete clip.cutAway;
  expect(played(edit, [2, 3.5, 5, 6.5])).toEqual([0, 0.5, 0, 0.5]);
  cutAt(edit, 6.5);
  expect(played(edit, [5, 6.5, 7.25])).toEqual([0, 0.5, 0.75]);
});
