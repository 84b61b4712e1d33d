/*
 * Tests the arithmetic of colour grading, from single curves and wheels up to whole pixels and
 * baked tables. Colours are mostly triples from 0 to 1 put through gradeColor, the exact path,
 * which is then the measure for the two faster ones: a sampled table and the basic amounts applied
 * straight to bytes. Other tests cover which grades need a table, when two may share one, and how
 * incomplete or untidy grades are put in order.
 */
import { expect, test } from 'vitest';
import { activeGrade, isNeutralGrade, needsGradeLut } from '#shared/grade/activeGrade';
import { cameraToRec709, decodeLog, gamutTo709, rec709Oetf, rollOff } from '#shared/grade/cameraLog';
import { cleanCurve, fillGrade } from '#shared/grade/cleanGrade';
import { type CubeLut, parseCube } from '#shared/grade/cubeLut';
import { curveFunction, curvesFunction } from '#shared/grade/curveMath';
import { clampGradeAmount, withGradeAmount } from '#shared/grade/gradeAmounts';
import { bakeGradeLut, gradeColor, gradeHexFull, gradeLutKey } from '#shared/grade/gradeLut';
import { gradePixels } from '#shared/grade/gradeMath';
import { lutPixels } from '#shared/grade/lutPixels';
import { lumaOf, type Rgb } from '#shared/grade/rgb';
import { protectSkin, skinWeight } from '#shared/grade/skinMath';
import { toneFunction } from '#shared/grade/toneMath';
import { wheelColour, wheelVector } from '#shared/grade/wheelMath';
import {
  CAMERA_LOGS,
  type ColorGrade,
  type CurvePoint,
  neutralCurves,
  neutralWheels,
} from '#shared/types/grade';

const gradeWith = (changes: Partial<ColorGrade>) => fillGrade(changes);
/**
 * Grades without a look table, so a look in the changes would have no effect here.
 */
const graded = (changes: Partial<ColorGrade>, color: Rgb) => gradeColor(gradeWith(changes), null, color);
const curve = (...points: [x: number, y: number][]): CurvePoint[] => points.map(([x, y]) => ({ x, y }));
const look = { path: '/looks/inverted.cube', name: 'inverted', intensity: 50 };

function inverter(): CubeLut {
  // The dark row holds white and the bright row black, so 0.2 comes out as 0.8.
  const reading = parseCube('# turns light into dark\r\nLUT_1D_SIZE 2\r\n1 1 1\r\n0 0 0\r\n');
  if (!reading.ok) throw new Error(reading.why);
  return reading.lut;
}

test.each<[string, Partial<ColorGrade>, Rgb, Rgb]>([
  ['nothing', {}, [0.2, 0.5, 0.9], [0.2, 0.5, 0.9]],
  ['a stop of light', { exposure: 1 }, [0.25, 0.4, 0.8], [0.5, 0.8, 1]],
  ['no colour', { saturation: -100 }, [1, 0, 0], [0.2126, 0.2126, 0.2126]],
  ['contrast', { contrast: 50 }, [0.5, 0.75, 0.25], [0.5, 0.875, 0.125]],
  ['midtones', { midtones: 100 }, [0, 0.25, 1], [0, 0.5, 1]],
  ['warmth', { temperature: 100 }, [0.5, 0.5, 0.5], [0.625, 0.5, 0.375]],
  ['vibrance on a grey', { vibrance: 100 }, [0.4, 0.4, 0.4], [0.4, 0.4, 0.4]],
  [
    'a master curve and a match',
    {
      curves: { ...neutralCurves(), master: curve([0, 0], [0.5, 0.6], [1, 1]) },
      match: { gain: [1, 1, 0.9], lift: [0.02, 0, 0], from: '' },
    },
    [0.5, 0.5, 0.5],
    [0.62, 0.6, 0.54],
  ],
])('a grade of %s', (_name, changes, color, expected) => {
  const result = graded(changes, color);
  for (const channel of [0, 1, 2] as const) expect(result[channel]).toBeCloseTo(expected[channel], 9);
});

test('tone amounts move their part of the range, and the curve never falls', () => {
  const tone = { highlights: 0, shadows: 0, whites: 0, blacks: 0 };
  const open = toneFunction({ ...tone, shadows: 100 });
  expect([open(0), open(1)]).toEqual([0, 1]);
  // Lifted shadows must move a dark value further than a bright one.
  expect(open(0.3) - 0.3).toBeGreaterThan(Math.abs(open(0.9) - 0.9));
  for (const amount of ['highlights', 'shadows', 'whites', 'blacks']) {
    for (const value of [-100, 100]) {
      const shaped = toneFunction({ ...tone, [amount]: value });
      const heights = Array.from({ length: 101 }, (_, at) => shaped(at / 100));
      // Equal to its own sorted copy means that no step goes down. A falling stretch would make
      // brighter parts of a picture darker than their surroundings.
      expect(heights).toEqual([...heights].sort((a, b) => a - b));
    }
  }
});

test('curves pass through their points, each colour its own first and the master after it', () => {
  const bent = curveFunction(curve([0, 0], [0.5, 0.7], [1, 1]));
  expect([0, 0.5, 1].map((x) => bent(x).toFixed(9))).toEqual([0, 0.7, 1].map((y) => y.toFixed(9)));
  expect([0, 1].map(curveFunction(curve([0, 0.2], [1, 0.9])))).toEqual([0.2, 0.9]);
  const color: Rgb = [0, 1, 0.5];
  // Red shows the order: its own curve turns 0 into 1, and the master halves that to 0.5. The
  // other way round it would end at 1.
  const halved = { ...neutralCurves(), master: curve([0, 0], [1, 0.5]), red: curve([0, 1], [1, 0]) };
  curvesFunction(halved)?.(color);
  expect(color).toEqual([0.5, 0.5, 0.25]);
});

test('wheels colour the darks, the middle or the brights and leave the rest', () => {
  const wheels = (changes: object) => ({ wheels: { ...neutralWheels(), ...changes } });
  const lift = wheels({ lift: { x: 0, y: 1, level: 30 } });
  // Each wheel has an end it must not touch: lift leaves white, gain leaves black, and gamma
  // leaves white exactly where it was.
  expect(graded(lift, [1, 1, 1])[0]).toBe(1);
  expect(graded(lift, [0, 0, 0])[0]).toBeGreaterThan(0.05);
  const gain = wheels({ gain: { x: 0.5, y: 0, level: 40 } });
  expect(graded(gain, [0, 0, 0])).toEqual([0, 0, 0]);
  expect(graded(gain, [0.5, 0.5, 0.5])[2]).toBeGreaterThan(0.6);
  const gamma = wheels({ gamma: { x: 0, y: 0, level: 50 } });
  expect(graded(gamma, [1, 1, 1])[1]).toBe(1);
  expect(graded(gamma, [0.4, 0.4, 0.4])[1]).toBeGreaterThan(0.45);
  // The push of a wheel has no luma of its own, so it shifts the colour without changing the
  // brightness.
  expect(lumaOf(wheelVector(0.3, -0.6))).toBeCloseTo(0, 12);
  const [red, , blue] = wheelColour(-0.2, 0.9);
  expect(red).toBeGreaterThan(blue);
});

test('skin keeps its colour, takes the brightness of the grade and stands out in the skin view', () => {
  // Two skin tones, then a grey, a blue and a green, which must have next to no weight.
  const weights = (
    [
      [0.8, 0.6, 0.47],
      [0.45, 0.3, 0.22],
      [0.5, 0.5, 0.5],
      [0.3, 0.5, 0.9],
      [0.3, 0.7, 0.2],
    ] as Rgb[]
  ).map(skinWeight);
  expect(weights.map((weight) => Math.round(weight * 10))).toEqual([10, expect.any(Number), 0, 0, 0]);
  expect(weights[1]).toBeGreaterThan(0.6);
  const before: Rgb = [0.8, 0.6, 0.47];
  const result: Rgb = [0.5, 0.65, 0.8];
  const luma = lumaOf(result);
  // Changes the result in place. The ratio of red to blue goes back from about 0.63 to the 1.7 of
  // the original skin, while the luma stays that of the grade.
  protectSkin(100, before, result);
  expect(Math.abs(result[0] / result[2] - before[0] / before[2])).toBeLessThan(0.05);
  expect(Math.abs(lumaOf(result) - luma)).toBeLessThan(0.03);
  // With three steps per side and red fastest, entry 9 + 3 + 1 = 13 is the centre of the cube, a
  // grey of 0.5. It is no skin, so the skin view dims it to 0.15.
  const [grey] = bakeGradeLut(gradeWith({}), null, 3, true).slice((1 * 9 + 1 * 3 + 1) * 3);
  expect(grey).toBeCloseTo(0.15, 6);
});

test('every camera puts mid grey where ordinary video has it, and greys stay grey', () => {
  const midGrey = {
    'arri-logc3': 400 / 1023,
    'arri-logc4': 0.2784,
    'sony-slog3': 420 / 1023,
    'pana-vlog': 433 / 1023,
    'canon-clog3': 0.343,
    'apple-log': 0.4882,
  };
  for (const camera of CAMERA_LOGS) {
    if (camera === 'none') continue;
    expect(decodeLog(camera, midGrey[camera])).toBeCloseTo(0.18, 2);
    // A row that sums to 1 maps equal channels to equal channels, which keeps greys free of
    // colour.
    for (const row of gamutTo709(camera)) expect(row[0] + row[1] + row[2]).toBeCloseTo(1, 4);
    // Turns a full-range code into its place in the video range of 64 to 940. For S-Log3 that is
    // (420 - 64) / 876, about 0.406.
    const video = (midGrey[camera] * 1023 - 64) / 876;
    const [red, green, blue] = cameraToRec709(camera, [video, video, video]);
    expect(red).toBeCloseTo(0.409, 1);
    expect([green - red, blue - red].every((apart) => Math.abs(apart) < 0.001)).toBe(true);
  }
  expect(gamutTo709('sony-slog3')[0].map((value) => value.toFixed(4))).toEqual([
    '1.6269',
    '-0.5401',
    '-0.0868',
  ]);
  // Values in the normal range pass unchanged and negative ones become 0, while highlights
  // approach 1 without reaching it.
  expect([rollOff(0.3), rollOff(-1)]).toEqual([0.3, 0]);
  expect(rollOff(2)).toBeLessThan(1);
  expect(rec709Oetf(0.18)).toBeCloseTo(0.409, 3);
});

test('a look is mixed in by its intensity', () => {
  const half = gradeWith({ look });
  // Halfway between 0.2 and the inverted 0.8 lies 0.5. Without a table the look is left out and
  // the colour stays as it was.
  expect(gradeColor(half, inverter(), [0.2, 0.2, 0.2])[0]).toBeCloseTo(0.5, 6);
  expect(gradeColor(half, null, [0.2, 0.2, 0.2])[0]).toBeCloseTo(0.2, 9);
  expect(gradeHexFull(half, inverter(), '#000000')).toBe('#808080');
  expect(gradeHexFull(gradeWith({ saturation: -100 }), null, '#ff0000')).toBe('#363636');
  // Text that is not a hex colour comes back untouched.
  expect(gradeHexFull(half, inverter(), 'red')).toBe('red');
});

test('pixels graded by a table or by the basic amounts have the colours of the grade', () => {
  const full = gradeWith({ exposure: 0.5, saturation: 30, shadows: 40, vibrance: 20 });
  const pixels = new Uint8ClampedArray([0, 0, 0, 255, 255, 255, 255, 9, 128, 64, 32, 0]);
  lutPixels(bakeGradeLut(full, null, 17), 17, pixels);
  const expected = gradeColor(full, null, [128 / 255, 64 / 255, 32 / 255]).map((value) => value * 255);
  // Black and white sit on corners of the table and come out exact, and alpha is never graded. The
  // third colour lies between entries, hence the tolerance of 3 below.
  expect([...pixels.slice(0, 8)]).toEqual([0, 0, 0, 255, 255, 255, 255, 9]);
  expect(pixels[11]).toBe(0);
  for (const channel of [0, 1, 2] as const) {
    expect(Math.abs((pixels[8 + channel] ?? 0) - (expected[channel] ?? 0))).toBeLessThan(3);
  }

  const basic = gradeWith({
    exposure: 0.5,
    contrast: 20,
    midtones: -30,
    saturation: 40,
    temperature: -25,
    tint: 10,
  });
  const color: Rgb = [200, 30, 90];
  const plain = new Uint8ClampedArray([...color, 128]);
  gradePixels(basic, plain);
  const exact = gradeColor(basic, null, color.map((value) => value / 255) as Rgb);
  expect(plain[3]).toBe(128);
  for (const channel of [0, 1, 2] as const) {
    // No table is involved here, so little more than rounding to bytes may separate the two
    // results.
    expect(Math.abs((plain[channel] ?? 0) - exact[channel] * 255)).toBeLessThan(1.5);
  }
});

test('grades that show the same share a table', () => {
  const one = gradeWith({ vibrance: 5, look });
  // The name of a look and the switch of the grade do not alter the table's colours, so they stay
  // out of the key. The state of the look is part of it, so a table made while the look was
  // loading is not kept once it is there.
  const same = gradeWith({ vibrance: 5, look: { ...look, name: 'renamed' }, enabled: false });
  expect(gradeLutKey(one, 'ok')).toBe(gradeLutKey(same, 'ok'));
  expect(gradeLutKey(one, 'ok')).not.toBe(gradeLutKey(one, 'loading'));
  const bent = gradeWith({ curves: { ...neutralCurves(), red: curve([0, 0], [1, 0.8]) } });
  expect(gradeLutKey(bent, '')).not.toBe(gradeLutKey(gradeWith({}), ''));
});

test('an old grade is filled, and only what it shows decides how it is drawn', () => {
  // Stands for a saved grade that lacks most of the fields; activeGrade has to supply neutral
  // values for them.
  const old = { enabled: true, exposure: 0.5 } as ColorGrade;
  expect(activeGrade(old)).toMatchObject({ exposure: 0.5, vibrance: 0, camera: 'none', match: null });
  expect(activeGrade({ ...old, enabled: false })).toBeNull();
  expect(needsGradeLut(gradeWith(old))).toBe(false);
  // Any one of these goes beyond the basic amounts, so a table is needed even with everything else
  // neutral.
  const more: Partial<ColorGrade>[] = [{ vibrance: 5 }, { skin: 40 }, { camera: 'apple-log' }, { look }];
  for (const changes of more) {
    expect([needsGradeLut(gradeWith(changes)), isNeutralGrade(gradeWith(changes))]).toEqual([true, false]);
  }
});

test('a curve keeps a point that was dragged right up to its neighbour', () => {
  // Two points 0.02 apart must both survive at any position, although sums of 0.01 are not exact
  // in floating point.
  for (let x = 0.05; x < 0.9; x += 0.01) {
    expect(cleanCurve(curve([0, 0], [x, 0.5], [x + 0.02, 0.6], [1, 1]))).toHaveLength(4);
  }
  // The points are sorted, the outer ones are moved to x = 0 and x = 1 with their heights held
  // within the range, and 0.61 is dropped as too close to 0.6.
  const cleaned = cleanCurve(curve([0.6, 0.5], [0.05, 0.1], [0.61, 0.9], [1.4, 2]));
  expect(cleaned).toEqual(curve([0, 0.1], [0.6, 0.5], [1, 1]));
});

test('rulers set amounts and wheel levels on their steps', () => {
  expect(clampGradeAmount('exposure', 0.333)).toBe(0.35);
  expect(clampGradeAmount('contrast', 250)).toBe(100);
  const pushed = gradeWith({ wheels: { ...neutralWheels(), gain: { x: 0.5, y: 0, level: 0 } } });
  // A changed amount comes back in a new grade. The one passed in keeps its level, and the wheel
  // keeps its direction.
  expect(withGradeAmount(pushed, 'gainLevel', 20).wheels.gain).toEqual({ x: 0.5, y: 0, level: 20 });
  expect(pushed.wheels.gain.level).toBe(0);
});
