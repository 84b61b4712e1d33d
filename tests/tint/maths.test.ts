/*
 * Checks the tint arithmetic from the inside out: a look becomes a matrix, the matrix is applied
 * to a colour with channels from 0 to 1, and events over time choose or mix the look. The last
 * test covers the cleaning of stored tracks.
 */
import { expect, test } from 'vitest';
import type { Rgb } from '#shared/grade/rgb';
import { cleanTintTrack } from '#shared/tint/cleanTintTrack';
import { applyTint, tintMatrix } from '#shared/tint/tintMath';
import { mixLook, tintLookAt, tintMatrixAt } from '#shared/tint/tintTimeline';
import { neutralLook, newTintTrack, type TintLook } from '#shared/types/tint';

const lookOf = (changes: Partial<TintLook>) => ({ ...neutralLook(), ...changes });
const ORANGE: Rgb = [1, 0.5, 0];
/**
 * The Rec. 709 lightness of ORANGE, 0.5702; its blue is 0 and adds nothing.
 */
const LIGHT = 0.2126 + 0.7152 / 2;

// The last case fixes the order: colour is taken out before the fill is laid over, so the grey is
// halved by black, the neutral fill colour.
test.each<[string, Partial<TintLook>, Rgb, Rgb]>([
  ['nothing', {}, ORANGE, ORANGE],
  ['a full fill', { fill: 100, fillColor: '#ffffff' }, ORANGE, [1, 1, 1]],
  ['half a fill of black', { fill: 50 }, ORANGE, [0.5, 0.25, 0]],
  ['no colour', { saturation: -100 }, ORANGE, [LIGHT, LIGHT, LIGHT]],
  ['no light', { brightness: -100 }, ORANGE, [0, 0, 0]],
  ['all light', { brightness: 100 }, ORANGE, [1, 1, 1]],
  ['no contrast', { contrast: -100 }, ORANGE, [0.5, 0.5, 0.5]],
  ['a red gel', { wash: 100, washColor: '#ff0000' }, [0.5, 0.5, 0.5], [0.5, 0, 0]],
  ['no colour under half a fill', { saturation: -100, fill: 50 }, ORANGE, [LIGHT / 2, LIGHT / 2, LIGHT / 2]],
])('a tint of %s', (_, changes, color, expected) => {
  const tinted = applyTint(tintMatrix(lookOf(changes)), color);
  for (const channel of [0, 1, 2] as const) expect(tinted[channel]).toBeCloseTo(expected[channel], 6);
});

test('a turned hue swaps colours and leaves greys', () => {
  const [red, , blue] = applyTint(tintMatrix(lookOf({ hue: 180 })), ORANGE);
  expect(blue).toBeGreaterThan(red);
  const grey = applyTint(tintMatrix(lookOf({ hue: 90 })), [0.4, 0.4, 0.4]);
  for (const value of grey) expect(value).toBeCloseTo(0.4, 3);
});

test('an event changes the look over its length and then holds it', () => {
  const event = { id: 'one', atSec: 2, durSec: 2, ease: 'linear' as const, look: lookOf({ fill: 100 }) };
  const track = { ...newTintTrack(), events: [event] };
  const fills = [1, 3, 4, 99].map((sec) => tintLookAt(track, sec).fill);
  expect(fills).toEqual([0, 50, 100, 100]);
  // A quarter of the way in, the smooth curve gives 3 * 0.25² - 2 * 0.25³ = 0.15625.
  const smooth = { ...track, events: [{ ...event, ease: 'smooth' as const }] };
  expect(tintLookAt(smooth, 2.5).fill).toBeCloseTo(15.625, 9);
  // Before the first event the look is neutral, and null tells the caller that there is nothing to
  // apply.
  expect(tintMatrixAt({ tint: track }, 1)).toBeNull();
  expect(tintMatrixAt({ tint: track }, 3)).not.toBeNull();
  expect(tintMatrixAt({ tint: { ...track, enabled: false } }, 3)).toBeNull();
});

test('a colour that fades in is there from the start', () => {
  const red = lookOf({ fill: 100, fillColor: '#ff0000' });
  // A neutral look has no fill, so its black must not darken the red on the way in. Where both
  // looks have a fill, the colours are mixed too.
  expect(mixLook(neutralLook(), red, 0.5)).toMatchObject({ fill: 50, fillColor: '#ff0000' });
  const white = lookOf({ fill: 100, fillColor: '#ffffff' });
  expect(mixLook(lookOf({ fill: 100 }), white, 0.5).fillColor).toBe('#808080');
});

// The name in use looks like a numbered one, so a name made by counting could repeat it.
test('stored events without a name get one that is free', () => {
  const event = { atSec: 0, durSec: 1 };
  const track = cleanTintTrack({
    events: [
      { ...event, id: 'tint-2' },
      { ...event, atSec: 2 },
    ],
  });
  expect(new Set(track?.events.map(({ id }) => id)).size).toBe(2);
});
