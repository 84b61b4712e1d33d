/*
 * Drags one edge of a clip to one or more times and checks where it stops, why, and what becomes
 * of linked sound and speed events. The helper builds a project around the given clips, begins a
 * trim on the first of them and feeds it the times in order, as a single drag. The clips are
 * changed in place, so the tests read the outcome from the very objects they passed in, and a
 * second call acts as a second drag on the result of the first.
 */
import { describe, expect, test } from 'vitest';
import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import { beginTrim, pastStop, type TrimEdge, trimTo } from '#window/state/ops/drag/trim';
import { aClip, anAsset, anEvent, aProject } from '../support/documents';

/** What a drag of the edge does, over all these times. */
function trim(clips: Clip[], edge: TrimEdge, ...toSec: number[]) {
  const project = aProject(clips);
  // This file is exactly as long as a default clip, so such a clip has nothing left to bring back
  // at its end.
  project.assets.push(anAsset({ id: 'short', durationSec: 10 }));
  const trimming = beginTrim(project, clips[0]?.id ?? '', edge);
  if (!trimming) throw new Error('No clip to trim.');
  const reached = toSec.map((sec) => trimTo(project, trimming, sec)).at(-1);
  return { reached, stop: trimming.stop, past: pastStop(trimming, toSec.at(-1) ?? 0) };
}

describe('trimming stops', () => {
  // A still has no file to run out of, so just neighbours, the timeline and its own length can
  // stop it. The movie can also reach either end of its 10 s file.
  const still = { assetId: 'photo', sourceOutSec: 5 };
  const movie = { assetId: 'short' };
  test.each<{ where: string; clips: Partial<Clip>[]; edge: TrimEdge; to: number; at: number; why: string }>([
    { where: 'nowhere for a still', clips: [still], edge: 'end', to: 60, at: 60, why: '' },
    {
      where: 'at the start of the file',
      clips: [{ ...movie, timelineStartSec: 6, sourceInSec: 4 }],
      edge: 'start',
      to: 0,
      at: 2,
      why: 'Trim: nothing more to bring back, the clip already starts at the beginning of its file.',
    },
    {
      where: 'at the end of the file',
      clips: [movie],
      edge: 'end',
      to: 30,
      at: 10,
      why: 'Trim: nothing more to bring back, the clip already runs to the end of its file.',
    },
    {
      where: 'at the clip before',
      clips: [{ ...still, timelineStartSec: 8 }, still],
      edge: 'start',
      to: 0,
      at: 5,
      why: 'Trim: the clip before it is in the way. Move or trim that one first.',
    },
    {
      where: 'at the clip after',
      clips: [still, { ...still, timelineStartSec: 8 }],
      edge: 'end',
      to: 20,
      at: 8,
      why: 'Trim: the clip after it is in the way. Move or trim that one first.',
    },
    {
      where: 'at the start of the timeline',
      clips: [{ ...movie, timelineStartSec: 1, sourceInSec: 4 }],
      edge: 'start',
      to: -5,
      at: 0,
      why: 'Trim: the clip already reaches the start of the timeline.',
    },
    {
      where: 'a frame before the end',
      clips: [{ ...still, timelineStartSec: 1 }],
      edge: 'start',
      to: 9,
      at: 6 - 1 / 30,
      why: 'Trim: the clip already reaches the start of the timeline.',
    },
  ])('$where', ({ clips, edge, to, at, why }) => {
    // The clip to trim comes first in each row, even where it lies later in time. With a start at
    // 6 and 4 s of file before it, an edge pulled to 0 stops at 2. From a start at 1 the timeline
    // ends the pull at 0, before the file does.
    const { reached, stop } = trim(
      clips.map((clip) => aClip(clip)),
      edge,
      to,
    );
    expect(reached).toBeCloseTo(at);
    // The reason belongs to the outward side of the edge, so the last row names the start of the
    // timeline although its edge was pushed inwards.
    expect(stop.why).toBe(why);
  });

  test('before its neighbour also when the clip is shorter than a frame', () => {
    // A frame before the end at 5.01 would be about 4.977, inside the neighbour that ends at 5.
    // The neighbour wins, and the start stays where it is.
    const sliver = aClip({ timelineStartSec: 5, sourceInSec: 5, sourceOutSec: 5.01 });
    const { reached } = trim([sliver, aClip({ sourceOutSec: 5 })], 'start', 4);
    expect(reached).toBe(5);
  });
});

test('linked sound with the same edge is trimmed along, other partners stay', () => {
  // Picture and sound both start at 6, so pulling to 3 brings back 3 s for both and takes their
  // source start from 4 to 1. The third clip is in the same group but starts at 7, and is left
  // alone.
  const pair = { timelineStartSec: 6, sourceInSec: 4, linkGroupId: 'pair' };
  const [picture, sound, late] = [
    aClip(pair),
    aClip({ ...pair, trackId: 'a1' }),
    aClip({ ...pair, trackId: 'a2', timelineStartSec: 7 }),
  ];
  trim([picture, sound, late], 'start', 3);
  expect(
    [picture, sound, late].map((clip) => [clip.timelineStartSec, clip.sourceInSec, clipEndSec(clip)]),
  ).toEqual([
    [3, 1, 12],
    [3, 1, 12],
    [7, 4, 13],
  ]);
});

test('a still keeps its end when its start is pulled', () => {
  const still = aClip({ assetId: 'photo', timelineStartSec: 10, sourceOutSec: 5 });
  // The still grows from 5 to 13 s. No source lies before its start, so the added length has to
  // come from elsewhere without moving the end.
  trim([still], 'start', 2);
  expect([still.timelineStartSec, clipEndSec(still)]).toEqual([2, 15]);
});

describe('past a speed event', () => {
  test.each([2, 0.5])('a start trimmed and pulled back in a second drag is as it was, at %sx', (speed) => {
    const clip = aClip({
      timelineStartSec: 10,
      sourceInSec: 1,
      sourceOutSec: 20,
      events: [anEvent(2, 1, { speed })],
    });
    const before = structuredClone(clip);
    const sourceAt = (sec: number) => sourceTimeAt(clip, sec);
    // At 16 the clip has to show the same source moment after every trim of its start, since what
    // lies behind the edge must not shift.
    const wanted = sourceAt(16);
    // Both times lie beyond the start of the event, so the trim has to carry its speed over to the
    // new start of the clip.
    trim([clip], 'start', 12.5, 14);
    expect(sourceAt(16)).toBeCloseTo(wanted);
    expect(clipEndSec(clip)).toBeCloseTo(clipEndSec(before));
    trim([clip], 'start', 12.5);
    expect(sourceAt(16)).toBeCloseTo(wanted);
    // One second of source lies before the original start, and ahead of the event it plays at
    // normal speed. So the edge gets to 9 and is stopped by the file.
    const { reached, stop } = trim([clip], 'start', 0);
    expect([reached, stop.isFile]).toEqual([expect.closeTo(9), true]);
    trim([clip], 'start', 10);
    expect(clip.sourceInSec).toBeCloseTo(1);
    expect(clip.events[0]?.atSec).toBeCloseTo(2);
    expect(clipEndSec(clip)).toBeCloseTo(clipEndSec(before));
  });
});

test.each(['start', 'end'] as const)(
  'the %s of a clip that is pulled back to where it was leaves no trace',
  (edge) => {
    // The start runs through 60 different frames, and the speed of 1.7 gives lengths without an
    // exact binary form. The texts are compared digit by digit, so a rounding error from the way
    // out and back shows for at least some of them.
    for (let frame = 0; frame < 60; frame += 1) {
      const clip = aClip({
        timelineStartSec: 50 + frame / 30,
        sourceInSec: 2.3,
        sourceOutSec: 5.4,
        speed: 1.7,
      });
      const before = JSON.stringify(clip);
      const [startSec, endSec] = [clip.timelineStartSec, clipEndSec(clip)];
      // The edge goes to 1 s after the start and then back to its own old place, within the same
      // drag.
      trim([clip], edge, startSec + 1, edge === 'start' ? startSec : endSec);
      expect(JSON.stringify(clip)).toBe(before);
    }
  },
);
