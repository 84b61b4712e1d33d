/*
 * Checks the values that a clip's events give at a moment: transform, opacity, volume, filter
 * frequencies and free settings. An event starts at an offset within its clip, glides for its
 * duration towards its target and then holds it. The expected numbers are sampled before, during
 * and after events, and the plain gliding functions are also called directly with a fraction from
 * 0 to 1.
 */
import { describe, expect, test } from 'vitest';
import { docAtOffset, glideParam, paramAtOffset, paramsAtOffset } from '#shared/drawnParams';
import { eventTransform, opacityAtOffset } from '#shared/lines/placementLines';
import { glide, soundAtOffset, volumeAtOffset } from '#shared/sound/soundLines';
import { defaultHighlight, HIGHLIGHT_EVENT_KEYS } from '#shared/types/highlight';
import { aClip, anEvent } from '../support/documents';

// Events count from the start of the clip, so the one at offset 2 runs from 4 s to 6 s, and the
// one at 10 from 12 s to 13 s. At 12.5 s the scale is halfway from 2 to 0.5, which is 1.25.
describe('a picture whose clip starts at 2 s', () => {
  const clip = aClip({
    timelineStartSec: 2,
    // Stored out of order, as an edit may leave them for a moment.
    events: [anEvent(10, 1, { scale: 0.5 }), anEvent(2, 2, { scale: 2, x: 100, y: -50 })],
  });

  test.each([
    { atSec: 3, scale: 1, x: 0 },
    { atSec: 4, scale: 1, x: 0 },
    { atSec: 5, scale: 1.5, x: 50 },
    { atSec: 6, scale: 2, x: 100 },
    { atSec: 11, scale: 2, x: 100 },
    { atSec: 12.5, scale: 1.25, x: 50 },
    { atSec: 13, scale: 0.5, x: 0 },
    { atSec: 21, scale: 0.5, x: 0 },
  ])('stands at scale $scale and x $x at $atSec s', ({ atSec, scale, x }) => {
    // For x = 0 the term -x / 2 gives negative zero, which toEqual tells apart from 0, hence
    // closeTo.
    expect(eventTransform(clip, atSec)).toEqual({
      ...clip.transform,
      scale,
      x,
      y: x === 0 ? expect.closeTo(0) : -x / 2,
    });
  });
});

test('an event that starts inside the one before waits for its end', () => {
  const clip = aClip({ events: [anEvent(1, 2, { volume: 3 }), anEvent(2, 2, { volume: 0 })] });
  // The second event is due at 2 but begins at 3 and still takes its full 2 s: volume 3 falls to
  // 1.5 at 4 and to 0 at 5.
  expect([1, 2, 3, 4, 5].map((sec) => volumeAtOffset(clip, sec))).toEqual([1, 2, 3, 1.5, 0]);
});

test('opacity fades by its events alone and never leaves 0 to 1', () => {
  const clip = aClip({ events: [anEvent(1, 1), anEvent(3, 2, { opacity: -4 })] });
  // The target of -4 is limited to 0 before the glide. Limiting just the result would give 0 at
  // offset 4, not 0.5.
  expect([0, 2, 4, 5].map((sec) => opacityAtOffset(clip, sec))).toEqual([1, 1, 0.5, 0]);
  expect(opacityAtOffset(aClip({ transform: { ...clip.transform, opacity: Number.NaN } }), 0)).toBe(1);
});

test('a frequency glides in pitch, and from a filter that is off as if it stood at 20 Hz', () => {
  const clip = aClip({ lowCutHz: 100, events: [anEvent(2, 2, { lowCutHz: 400 })] });
  expect(soundAtOffset(clip, 'lowCutHz', 3)).toBeCloseTo(200, 9);
  // Gliding in pitch multiplies by equal ratios: 20 to 320 is a factor of 16, so halfway gives 20
  // × 4 = 80. The ends themselves stay exactly 0 and 320.
  expect([0, 0.5, 1].map((fraction) => glide('lowCutHz', 0, 320, fraction))).toEqual([
    0,
    expect.closeTo(80),
    320,
  ]);
  expect(glide('lowCutHz', 320, 0, 0.75)).toBeCloseTo(40, 9);
  expect(glide('lowCutHz', 0, 0, 0.5)).toBe(0);
});

// Colours mix by channel and round: a quarter of the way, red is 255 × 0.75 = 191, or bf. Two
// values that cannot be mixed switch over at the half, so 0.49 still shows the old one and 0.5 the
// new.
test.each([
  { from: '#000000', to: '#ffffff', fraction: 0.5, shown: '#808080' },
  { from: '#FF0000', to: '#00ff10', fraction: 0.25, shown: '#bf4004' },
  { from: 'red', to: '#ffffff', fraction: 0.49, shown: 'red' },
  { from: 3, to: '#ffffff', fraction: 0.5, shown: '#ffffff' },
  { from: 10, to: 20, fraction: 0.1, shown: 11 },
])('a setting on its way from $from to $to shows $shown', ({ from, to, fraction, shown }) => {
  expect(glideParam(from, to, fraction)).toBe(shown);
});

describe('a highlight with events', () => {
  const light = defaultHighlight();
  const clip = aClip({
    events: [anEvent(2, 1, { params: { strength: 20, speed: 4 } }), anEvent(5, 1, { params: { color: 7 } })],
  });

  test('shows its settings as they glide, and keeps those that no event may change', () => {
    // At 2.5 the strength is halfway from 85 to 20. The event's speed of 4 and its color of 7
    // leave no trace in the result.
    expect(docAtOffset(light, clip, HIGHLIGHT_EVENT_KEYS, 2.5)).toEqual({ ...light, strength: 52.5 });
    expect(docAtOffset(light, clip, HIGHLIGHT_EVENT_KEYS, 9)).toEqual({ ...light, strength: 20 });
    // With no params in the events the very same object comes back, not a copy.
    expect(docAtOffset(light, aClip({ events: [anEvent(0, 1)] }), HIGHLIGHT_EVENT_KEYS, 1)).toBe(light);
  });

  test('tells every setting that its events carry, also one it has no value for', () => {
    const own: Record<string, number> = { strength: 85, speed: 0.5 };
    // A setting without a value of its own has nothing to glide from, so it shows 7 already at
    // offset 0, long before the event at 5.
    expect(paramsAtOffset(clip, (key) => own[key], 0)).toEqual({ strength: 85, speed: 0.5, color: 7 });
    // Plain objects inherit a member called constructor. It must not be taken for a setting of the
    // event, so the given value 1 comes back.
    expect(paramAtOffset(clip, 'constructor', 1, 9)).toBe(1);
  });
});
