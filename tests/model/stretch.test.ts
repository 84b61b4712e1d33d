/*
 * Checks stretching, where pulling a clip's end changes its speed instead of its source range.
 * stretchBlocker says whether clips can be stretched at all, stretchRange gives the limits of the
 * end with a reason for each, and stretchToEnd applies the new end to all the given clips.
 */
import { expect, test } from 'vitest';
import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import {
  STRETCH_SPEED_EVENTS,
  stretchBlocker,
  stretchRange,
  stretchToEnd,
} from '#window/state/ops/drag/stretch';
import { aClip, anEvent, aProject } from '../support/documents';

const IN_THE_WAY = 'Stretch: the clip after it is in the way. Move or trim that one first.';

/**
 * The first clip is the one being pulled, and the others only stand in its way. A frame is 1/30 s.
 */
function rangeOf(...clips: Clip[]) {
  const grabbed = clips[0] as Clip;
  return stretchRange(aProject(clips), grabbed, [grabbed.id], 1 / 30);
}

test('a stretched pair has one speed and keeps its events on their pictures', () => {
  const pair = { linkGroupId: 'pair', sourceInSec: 2, sourceOutSec: 6 };
  const picture = aClip({ ...pair, events: [anEvent(1, 0.5)] });
  const sound = aClip({ ...pair, trackId: 'a1' });
  const project = aProject([picture, sound]);
  const ids = [picture.id, sound.id];
  expect(stretchBlocker(project, ids)).toBeNull();
  // Four source seconds spread over 8 give half speed, and the event's start and length double
  // with them.
  expect(stretchToEnd(project, picture.id, ids, 8)).toBe(0.5);
  expect([picture, sound].map((clip) => [clip.sourceInSec, clip.sourceOutSec, clipEndSec(clip)])).toEqual([
    [2, 6, 8],
    [2, 6, 8],
  ]);
  expect(picture.events[0]).toMatchObject({ atSec: 2, durSec: 1 });
  picture.events.push(anEvent(3, 1, { speed: 2 }));
  expect(stretchBlocker(project, ids)).toBe(STRETCH_SPEED_EVENTS);
});

// Ten source seconds last 10/30 s at 30x and 100 s at 0.1x, counted from the start at 2. Half a
// second at 30x would last 1/60 s, so there the limit is one frame.
test('an end can be put between the fastest and the slowest speed, and not into the next clip', () => {
  expect(rangeOf(aClip({ timelineStartSec: 2 }))).toEqual({
    minEnd: 2 + 10 / 30,
    maxEnd: 102,
    minWhy: 'Stretch: 30x is as fast as a clip plays.',
    maxWhy: 'Stretch: 0.1x is as slow as a clip plays.',
  });
  expect(rangeOf(aClip(), aClip({ timelineStartSec: 12 }))).toMatchObject({ maxEnd: 12, maxWhy: IN_THE_WAY });
  expect(rangeOf(aClip({ sourceOutSec: 0.5 }))).toMatchObject({
    minEnd: 1 / 30,
    minWhy: 'Stretch: the clip is already one frame long.',
  });
});

// The sound may grow from 5 s to 6, a factor of 1.2, and the same factor takes the picture from 10
// to 12.
test('a linked partner with less room holds the pair', () => {
  const picture = aClip({ linkGroupId: 'pair' });
  const sound = aClip({ linkGroupId: 'pair', trackId: 'a1', sourceOutSec: 5 });
  const project = aProject([picture, sound, aClip({ trackId: 'a1', timelineStartSec: 6 })]);
  expect(stretchRange(project, picture, [picture.id, sound.id], 1 / 30)).toMatchObject({ maxEnd: 12 });
});

// The neighbour starts where the clip ends, but the smallest allowed end lies beyond that: 1/30
// against 0.02, and 10/30 against 10/60. No range is left, so the stretch is refused.
test.each([
  { what: 'shorter than a frame', clip: { sourceOutSec: 0.02 }, nextSec: 0.02 },
  { what: 'faster than a stretch may make it', clip: { speed: 60 }, nextSec: 10 / 60 },
])('a clip $what is never stretched over its neighbour', ({ clip, nextSec }) => {
  expect(rangeOf(aClip(clip), aClip({ timelineStartSec: nextSec }))).toEqual({ refused: IN_THE_WAY });
});
