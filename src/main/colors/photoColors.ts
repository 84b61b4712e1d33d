// Phones and cameras store photos in colours of their own and describe these in the file, in an ICC profile.
// Browsers follow it, FFmpeg does not. Most profiles hold a curve for each of the three colours and what these
// look like, or one curve for grey, which is enough to convert a photo; the few of another kind are left alone.

import { writeFile } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { type Matrix, type Rgb, times } from '#shared/grade/rgb';
import { tableName, writeLightTable } from './lightTables';
import { type Profile, readProfile } from './photoProfile';
import { readPngColors } from './pngColors';
import { screenFilter, screenValue } from './screenValue';

/** Profiles describe colours as CIE XYZ under warm white light. */
const XYZ_TO_SRGB: Matrix = [
  [3.1338561, -1.6168667, -0.4906146],
  [-0.9787684, 1.9161415, 0.033454],
  [0.0719453, -0.2289914, 1.4052427],
];

const AS_IT_IS: Matrix = [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
];

const DEEP = 'format=gbrp16le|gbrap16le';
const TO_RGB = 'format=rgb24|rgba';

/** Every value of 8 bits falls on an entry. */
const CURVE_STEPS = 4 * 255;

/**
 * The filter that gives a photo the colours of an ordinary screen; null when it has them. FFmpeg has to work in the
 * folder of `tablePath`, which is written for it.
 */
export async function photoFilter(path: string, tablePath: string): Promise<string | null> {
  const numbers = await readPngColors(path);
  if (numbers && 'transfer' in numbers) {
    await writeLightTable(dirname(tablePath), numbers);
    return [DEEP, `lut3d=${tableName(numbers)}`, screenFilter(), TO_RGB].join();
  }
  if (numbers) return await lightFilter(numbers, tablePath);
  const stored = await readProfile(path);
  return stored && (await profileFilter(stored, tablePath));
}

/** The filter that gives a photo with this profile the colours of an ordinary screen; null when it has them. */
export async function profileFilter(stored: Buffer, tablePath: string): Promise<string | null> {
  return await lightFilter(parseProfile(stored), tablePath);
}

async function lightFilter(profile: Profile | null, tablePath: string): Promise<string | null> {
  if (!profile || isOrdinary(profile)) return null;
  const steps = Array.from({ length: CURVE_STEPS + 1 }, (_, step) => step / CURVE_STEPS);
  const rows = steps.map((step) => profile.curves.map((curve) => curve(step).toFixed(7)).join(' '));
  await writeFile(tablePath, [`LUT_1D_SIZE ${rows.length}`, ...rows, ''].join('\n'));

  // The mixer takes no factor above 2, which the widest colours need: it makes half of the light.
  const mix = profile.toSrgb.flatMap((row, to) =>
    row.map((factor, from) => `${'rgb'[to]}${'rgb'[from]}=${(factor / 2).toFixed(6)}`),
  );
  return [
    DEEP,
    `lut1d=${basename(tablePath)}`,
    `colorchannelmixer=${mix.join(':')}`,
    screenFilter('min(1,2*val/65535)'),
    TO_RGB,
  ].join(',');
}

/** Nearly every photo that was edited names sRGB itself, with a little rounding. */
function isOrdinary({ curves, toSrgb }: Profile): boolean {
  const samples: Rgb[] = [
    [0.2, 0.2, 0.2],
    [0.9, 0.4, 0.3],
    [0.3, 0.9, 0.4],
    [0.4, 0.3, 0.9],
  ];
  return samples.every((sample) => {
    const light = curves.map((curve, channel) => curve(sample[channel] as number)) as Rgb;
    const shown = times(toSrgb, light).map(screenValue);
    return shown.every((value, channel) => Math.abs(value - (sample[channel] as number)) < 1 / 255);
  });
}

/** Null for a profile of another kind, or a damaged one. */
function parseProfile(profile: Buffer): Profile | null {
  const kind = profile.toString('latin1', 16, 24);
  if (kind !== 'RGB XYZ ' && kind !== 'GRAYXYZ ') return null;
  try {
    const tags = new Map<string, Buffer>();
    for (let left = profile.readUInt32BE(128), at = 132; left > 0; left--, at += 12) {
      const start = profile.readUInt32BE(at + 4);
      const tag = profile.subarray(start, start + profile.readUInt32BE(at + 8));
      tags.set(profile.toString('latin1', at, at + 4), tag);
    }
    const read = <T>(names: string[], parse: (tag: Buffer) => T) =>
      names.map((name) => parse(tags.get(name) ?? Buffer.alloc(0)));
    if (kind === 'GRAYXYZ ') return { curves: read(['kTRC', 'kTRC', 'kTRC'], parseCurve), toSrgb: AS_IT_IS };
    const [red, green, blue] = read(['rXYZ', 'gXYZ', 'bXYZ'], (tag) =>
      times(XYZ_TO_SRGB, [fixed(tag, 8), fixed(tag, 12), fixed(tag, 16)]),
    ) as [Rgb, Rgb, Rgb];
    const toSrgb: Matrix = [
      [red[0], green[0], blue[0]],
      [red[1], green[1], blue[1]],
      [red[2], green[2], blue[2]],
    ];
    return { curves: read(['rTRC', 'gTRC', 'bTRC'], parseCurve), toSrgb };
  } catch (error) {
    if (error instanceof RangeError) return null;
    throw error;
  }
}

function parseCurve(tag: Buffer): (stored: number) => number {
  if (tag.toString('latin1', 0, 4) === 'para') return formula(tag);
  const count = tag.readUInt32BE(8);
  if (count === 0) return (stored) => stored;
  if (count === 1) {
    const gamma = tag.readUInt16BE(12) / 256;
    return (stored) => stored ** gamma;
  }
  const entries = Array.from({ length: count }, (_, entry) => tag.readUInt16BE(12 + 2 * entry) / 65535);
  return (stored) => {
    const at = stored * (count - 1);
    const before = Math.min(count - 2, Math.floor(at));
    const [low = 0, high = 0] = entries.slice(before, before + 2);
    return low + (high - low) * (at - before);
  };
}

/** A power with a straight beginning, of which the simpler kinds leave out the last numbers. */
function formula(tag: Buffer): (stored: number) => number {
  const kind = tag.readUInt16BE(8);
  const count = [1, 3, 4, 5, 7][kind];
  if (!count) throw new RangeError('An unknown kind of curve.');
  const numbers = Array.from({ length: count }, (_, index) => fixed(tag, 12 + 4 * index));
  const [gamma = 1, a = 1, b = 0, c = 0, d = 0, e = 0, f = 0] = numbers;
  // These begin level, up to where the power is 0.
  if (kind === 1 || kind === 2) return (stored) => Math.max(0, a * stored + b) ** gamma + c;
  return (stored) => (stored >= d ? (a * stored + b) ** gamma + e : c * stored + f);
}

function fixed(tag: Buffer, at: number): number {
  return tag.readInt32BE(at) / 65536;
}
