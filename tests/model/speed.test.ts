/*
 * Checks the arithmetic between timeline seconds and source seconds when speed events change a
 * clip's rate. A clip's own speed and its events form points, the points form pieces of steady or
 * gliding speed, and the time functions add up or invert the source covered by those pieces. Very
 * fast clips without speed events are sampled instead, and a layer gets a ramp of its own when it
 * starts ahead of its clip.
 */
import { describe, expect, test } from 'vitest';
import { clipDurationSec, clipEndSec, sourceTimeAt, timelineTimeAt } from '#shared/speed/clipTime';
import { clipSampled, isSampled, playedSourceAt, playRateAt } from '#shared/speed/sampledSpeed';
import {
  endSpeed,
  layerRamp,
  layerTimeAt,
  sourceOffsetAt,
  speedAtOffset,
  speedPieces,
  speedPoints,
  timelineOffsetFor,
} from '#shared/speed/speedRamp';
import { aClip, anEvent } from '../support/documents';

// Source covered on a glide is mean speed times time. From second 2 to 3 the speed goes from 1 to
// 2, which covers 1.5 s and gives 3.5; by second 4 the whole glide has covered 4 s and gives 6.
// Each row is also read backwards.
describe('a clip that speeds up to 3x between its seconds 2 and 4', () => {
  const clip = aClip({ events: [anEvent(2, 2, { speed: 3 })] });

  test.each([
    { offsetSec: -1, speed: 1, sourceSec: -1 },
    { offsetSec: 1, speed: 1, sourceSec: 1 },
    { offsetSec: 2, speed: 1, sourceSec: 2 },
    { offsetSec: 3, speed: 2, sourceSec: 3.5 },
    { offsetSec: 4, speed: 3, sourceSec: 6 },
    { offsetSec: 5, speed: 3, sourceSec: 9 },
  ])('plays source second $sourceSec at $speed x after $offsetSec s', ({ offsetSec, speed, sourceSec }) => {
    expect(speedAtOffset(clip, offsetSec)).toBeCloseTo(speed, 12);
    expect(sourceOffsetAt(clip, offsetSec)).toBeCloseTo(sourceSec, 12);
    expect(timelineOffsetFor(clip, sourceSec)).toBeCloseTo(offsetSec, 12);
  });

  test('is shorter, and says when a source second plays on the glide', () => {
    // The glide ends at source second 6, and the 4 s left play at 3x.
    expect(clipDurationSec(clip)).toBeCloseTo(4 + 4 / 3, 12);
    expect(endSpeed(clip)).toBe(3);
    // Source second 4 lies 2 s into the glide, where t + t²/2 = 2, so t is √5 − 1.
    expect(timelineOffsetFor(clip, 4)).toBeCloseTo(2 + (Math.sqrt(5) - 1), 12);
  });
});

test('a speed event without a length changes the speed at once, also at the very start', () => {
  const later = aClip({ events: [anEvent(4, 0, { speed: 2 })] });
  expect(clipDurationSec(later)).toBe(7);
  // A glide of no length adds no piece: one piece runs before the event and one after it.
  expect(speedPieces(speedPoints(later) ?? [])).toHaveLength(2);
  expect(clipDurationSec(aClip({ events: [anEvent(0, 0, { speed: 2 })] }))).toBe(5);
});

test('before its start a clip plays at its own speed, whatever its first event says', () => {
  const clip = aClip({
    speed: 2,
    timelineStartSec: 10,
    sourceInSec: 5,
    events: [anEvent(0, 0, { speed: 4 })],
  });
  // One second before the start at speed 2 is source second 5 − 2 = 3; the event's 4x would give
  // 1.
  expect(sourceTimeAt(clip, 9)).toBe(3);
  expect(timelineTimeAt(clip, 3)).toBe(9);
});

// The second event starts inside the glide of the first, and the loop also runs before the clip's
// start and past its end.
test('a moment of the timeline leads to its source and back through any speeds', () => {
  const clip = aClip({
    timelineStartSec: 3,
    sourceOutSec: 100,
    speed: 0.5,
    events: [
      anEvent(1, 2, { speed: 8 }),
      anEvent(2, 0.5, { speed: 0.1 }),
      anEvent(6, 0),
      anEvent(7, 3, { speed: 20 }),
    ],
  });
  for (let sec = 0; sec < clipEndSec(clip) + 5; sec += 0.37) {
    expect(timelineTimeAt(clip, sourceTimeAt(clip, sec))).toBeCloseTo(sec, 9);
  }
});

test('above 16x a clip plays one second out of each stretch at its normal rate', () => {
  const clip = aClip({ speed: 30, sourceOutSec: 600 });
  expect(clipDurationSec(clip)).toBe(20);
  expect(sourceTimeAt(clip, 3.5)).toBe(105);
  // Timeline second 3 stands for source seconds 90 to 120, and only the first of them is heard or
  // seen, so 3.5 plays 90.5.
  expect(playedSourceAt(clip, 3.5)).toBe(90.5);
  expect(playRateAt(clip, 3.5)).toBe(1);
  expect([isSampled(16), isSampled(16.000001)]).toEqual([false, true]);

  // Speed events switch sampling off, even at 20x.
  const withEvents = { ...clip, events: [anEvent(0, 1, { speed: 20 })] };
  expect(clipSampled(withEvents)).toBe(false);
  expect(playRateAt(withEvents, 5)).toBe(20);
});

test('a layer that starts before its clip runs at the own speed until the clip begins', () => {
  const clip = aClip({ speed: 2, events: [anEvent(1, 1, { speed: 4 })] });
  expect(layerRamp(aClip(), 1)).toBeNull();
  expect(layerRamp(clip, 0)).toEqual(speedPieces(speedPoints(clip) ?? []));
  // The half second of lead at speed 2 uses up one source second, hence the + 1 and the + 0.5 in
  // the loop below.
  const layer = { speed: clip.speed, ramp: layerRamp(clip, 0.5) };
  expect(layer.ramp?.[0]).toEqual({ t0: 0, t1: 0.5, v0: 2, v1: 2, s0: 0 });
  for (const offsetSec of [-0.5, 0, 0.7, 1.5, 4]) {
    expect(layerTimeAt(layer, sourceOffsetAt(clip, offsetSec) + 1)).toBeCloseTo(offsetSec + 0.5, 12);
  }
});
