/*
 * Checks the arithmetic behind drawn lights, outlines and motions, with no window or picture
 * involved. The functions take a time or a place and give back plain numbers, so the tests ask for
 * chosen moments and compare.
 */
import { expect, test } from 'vitest';
import { envelope, glowPulse, ringHead, sweepPos } from '#shared/highlight/highlightMotion';
import { outline, pointAt, stretchOf } from '#shared/highlight/outline';
import { motionPose } from '#shared/motion/motionPose';
import type { MotionKind } from '#shared/types/motion';

test('a light appears and leaves, faster in a short clip', () => {
  const at = (tSec: number, durSec: number) => {
    const { appear, leave } = envelope(tSec, durSec);
    return [appear, leave];
  };
  // Each pair is appear and leave: 0 and 1 at the start, 1 and 0 at the end. The last one is 0.2 s
  // into a clip of half a second, where the light is already full and not yet leaving.
  expect([at(0, 4), at(2, 4), at(4, 4), at(0.2, 0.5)]).toEqual([
    [0, 1],
    [1, 1],
    [1, 0],
    [1, 1],
  ]);
  // The null stands for a moment in which no sweep is under way.
  expect([glowPulse(0, 1), glowPulse(0.5, 1), sweepPos(0, 1), sweepPos(0.75, 1)]).toEqual([0, 1, 0, null]);
});

test("the ring's head draws one lap and goes on without a jolt", () => {
  const head = (tSec: number) => ringHead(tSec, 0.6, 0.7).head;
  // The speed of the head, taken from two moments 0.1 ms apart.
  const pace = (tSec: number) => (head(tSec + 0.0001) - head(tSec)) / 0.0001;
  expect([head(0), head(0.7)]).toEqual([0, 1]);
  // The first lap ends at 0.7 s, so the speed just before it and from there on must agree to
  // within 0.05.
  expect(pace(0.6998)).toBeCloseTo(pace(0.7), 1);
  for (let tSec = 0; tSec < 3; tSec += 0.01) expect(pace(tSec)).toBeGreaterThanOrEqual(0);
});

test('an outline has even steps from the top on, and any stretch of it can be drawn', () => {
  const oval = outline('oval', 100, 200, 400, 100, 64);
  // The last point is measured against the first, so the step that closes the outline counts too.
  const steps = oval.map((point, at) => {
    const next = oval[(at + 1) % oval.length] ?? point;
    return Math.hypot(next.x - point.x, next.y - point.y);
  });
  // The centre is at 100, 200 and the height is 100, so the top lies at y = 200 - 50 = 150.
  expect([oval.length, oval[0]]).toEqual([64, { x: expect.closeTo(100), y: 150 }]);
  expect(Math.max(...steps) / Math.min(...steps)).toBeLessThan(1.05);
  // A quarter of the way round lies to the right of the top, so the points run clockwise on
  // screen. Places outside 0 to 1 wrap around: -0.75 is the same as 0.25.
  expect(pointAt(oval, 0.25).x).toBeGreaterThan(100);
  expect(pointAt(oval, -0.75)).toEqual(pointAt(oval, 0.25));
  // Half of 64 steps is 32, and with both ends that makes 33 points, here across the place where
  // the outline starts.
  expect(stretchOf(oval, -0.25, 0.25)).toHaveLength(33);
  for (const { x, y } of outline('box', 0, 0, 200, 100)) {
    expect(Math.abs(x) <= 100.001 && Math.abs(y) <= 50.001).toBe(true);
  }
});

test.each<[MotionKind, amount: number, tSec: number, pose: object]>([
  ['pulse', 100, 0.5, { scale: 1.1 }],
  ['pulse', 0, 0.5, { scale: 1 }],
  ['spin', 0, 2, { rotDeg: 360 }],
  ['spin', 100, 1.5, { rotDeg: 180 }],
  ['flip', 100, 0.75, { scaleX: expect.closeTo(0) }],
  ['float', 100, 1 / 1.4, { dy: expect.closeTo(-36) }],
  ['slam', 100, -1, { scale: 3.5, alpha: 0 }],
  ['slam', 100, 0.6, { scale: 1, alpha: 1 }],
  ['wipe', 60, 0.45, { reveal: expect.closeTo(0.5), revealEdge: 0.6 }],
  ['shine', 50, 0.45, { shine: { at: expect.closeTo(0.5), strength: 0.5 } }],
  ['shine', 50, 2, { shine: null }],
  ['glitch', 100, 1, { glitch: null }],
  ['glow', 100, 0, { glow: expect.closeTo(0.1) }],
])('%s at %d percent, %d s into the clip', (kind, amount, tSec, pose) => {
  // Compares just the fields that a row names; whatever else the pose holds is ignored.
  expect(motionPose({ [kind]: { amount, speed: 1 } }, tSec, 300)).toMatchObject(pose);
});
