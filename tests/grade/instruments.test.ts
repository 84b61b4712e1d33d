/*
 * Tests the measuring side of grading on small pictures made by hand: scopes, white balance and
 * shot matching. The expected numbers can be worked out on paper, and a white balance is checked
 * by putting its answer back into the grade and grading the picked colour with it. Fully
 * transparent pixels must not count in any scope or statistic.
 */
import { expect, test } from 'vitest';
import { withGradeAmount } from '#shared/grade/gradeAmounts';
import { gradeColor } from '#shared/grade/gradeLut';
import type { Rgb } from '#shared/grade/rgb';
import { histogram, vectorPoint, vectorscope, waveform } from '#shared/grade/scopeMath';
import { fitMatch, frameStats } from '#shared/grade/shotMatch';
import { solveWhiteBalance } from '#shared/grade/whiteBalance';
import { type ColorGrade, neutralGrade } from '#shared/types/grade';

/**
 * Lays colours out as RGBA bytes. A colour of three numbers becomes opaque.
 */
const pixels = (...colors: readonly (readonly number[])[]) =>
  Uint8ClampedArray.from(
    colors.flatMap(([red = 0, green = 0, blue = 0, alpha = 255]) => [red, green, blue, alpha]),
  );

const BLACK = [0, 0, 0];
const WHITE = [255, 255, 255];
const CLEAR_RED = [255, 0, 0, 0];

test('scopes count where pixels stand, and leave transparent ones out', () => {
  const picture = pixels(BLACK, WHITE, CLEAR_RED, CLEAR_RED);
  // Two columns of 11 levels make cells 0 to 21. Black on the left falls into the first and white
  // on the right into the last; the sum of 2 shows that the transparent row added nothing.
  const wave = waveform(picture, 2, 2, 11);
  expect([wave[0], wave[21]]).toEqual([1, 1]);
  expect(wave.reduce((sum, count) => sum + count)).toBe(2);
  // Black and white both have no colour, so they meet in the middle cell of the 9 by 9 grid.
  expect(vectorscope(picture, 9)[4 * 9 + 4]).toBe(2);
  const [red, green] = histogram(picture);
  expect([red[0], red[255], green[255]]).toEqual([1, 1, 1]);
  // Red on the upper edge, left of the middle.
  expect(vectorPoint([1, 0, 0])).toEqual({ x: expect.closeTo(0.385, 3), y: expect.closeTo(0, 9) });
});

test.each<{ name: string; grade: Partial<ColorGrade>; picked: Rgb }>([
  { name: 'a warm light', grade: {}, picked: [0.62, 0.55, 0.42] },
  { name: 'a blue light on paler colours', grade: { saturation: -40 }, picked: [0.4, 0.47, 0.55] },
  { name: 'a log film', grade: { camera: 'sony-slog3' }, picked: [0.44, 0.41, 0.37] },
])('the white balance makes grey of what was picked: $name', ({ grade, picked }) => {
  const before = { ...neutralGrade(), ...grade };
  const pick = solveWhiteBalance(before, picked);
  if (!pick.ok) throw new Error(pick.why);
  expect(pick.clamped).toBe(false);
  const warmed = withGradeAmount(before, 'temperature', pick.temperature);
  const [red, green, blue] = gradeColor(withGradeAmount(warmed, 'tint', pick.tint), null, picked);
  expect(Math.abs(red - green)).toBeLessThan(0.01);
  expect(Math.abs(blue - green)).toBeLessThan(0.01);
});

test('colours that cannot be made grey are refused with the reason, or brought as near as it goes', () => {
  // Gives the first sentence of a refusal, or the whole answer if there is one, which the last
  // case needs to see its clamped temperature.
  const why = (...picked: Rgb) => {
    const pick = solveWhiteBalance(neutralGrade(), picked);
    return pick.ok ? pick : pick.why.split('.')[0];
  };
  expect(why(0.01, 0.01, 0.01)).toBe('that spot is too dark to read its colour');
  expect(why(1, 1, 1)).toMatch('blown out');
  expect(why(0.5, 0.5, 0)).toMatch('one colour is missing');
  expect(why(0.9, 0.1, 0.1)).toBe('that spot is strongly coloured');
  expect(why(0.8, 0.6, 0.35)).toMatchObject({ temperature: -100, clamped: true });
});

test('a match gives a shot the mean and spread of the reference, and leaves a flat one its contrast', () => {
  const shot = frameStats(pixels([40, 50, 60], [120, 130, 140], CLEAR_RED));
  expect(shot.count).toBe(2);
  const reference = frameStats(pixels([60, 50, 40], [220, 190, 160]));
  // Red has mean 80 and spread 40 in the shot, 140 and 80 in the reference: gain 80 / 40 = 2, lift
  // 140 - 2 × 80 = -20. Green gives 70 / 40 = 1.75 and 120 - 1.75 × 90 = -37.5.
  const { gain, lift } = fitMatch(shot, reference, 'Video 1 at 0:12');
  expect([gain[0], gain[1]]).toEqual([expect.closeTo(2), expect.closeTo(1.75)]);
  expect([lift[0], lift[1]]).toEqual([expect.closeTo(-20 / 255), expect.closeTo(-37.5 / 255)]);
  // A single colour has no spread to divide by, so its gain stays at 1.
  expect(fitMatch(frameStats(pixels([10, 10, 10])), reference, '').gain).toEqual([1, 1, 1]);
  expect(frameStats(pixels(CLEAR_RED))).toEqual({ mean: [0, 0, 0], spread: [0, 0, 0], count: 0 });
});
