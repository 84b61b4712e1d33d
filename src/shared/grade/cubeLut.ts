// .cube files: tables of colours as text, in which cameras' makers and artists hand on their looks.

import { clamp01 } from '../easing';
import type { Rgb } from './rgb';

export interface CubeLut {
  readonly kind: '3d' | '1d';
  /** Entries along each side. */
  readonly size: number;
  /** Red, green and blue of every entry. In a 3D table the input's red rises fastest, then green, then blue. */
  readonly data: Float32Array;
  /** What the first and the last entry along each colour stand for. */
  readonly domainMin: Readonly<Rgb>;
  readonly domainMax: Readonly<Rgb>;
  readonly title: string;
}

/** `why` a file is of no use is a clause that follows a colon. */
export type CubeReading =
  { readonly ok: true; readonly lut: CubeLut } | { readonly ok: false; readonly why: string };

const MAX_3D = 129;
const MAX_1D = 65536;

class Unusable extends Error {}

export function parseCube(text: string): CubeReading {
  try {
    return { ok: true, lut: readCube(text) };
  } catch (error) {
    if (error instanceof Unusable) return { ok: false, why: error.message };
    throw error;
  }
}

/** Looks a colour up, in place. The result may lie outside 0 to 1. */
export function sampleCube(lut: CubeLut, color: Rgb): void {
  if (lut.kind === '3d') sample3d(lut, color);
  else sample1d(lut, color);
}

/** The text of a 3D table; `max` is what its last entries stand for. */
export function writeCube(data: ArrayLike<number>, size: number, title: string, max = 1): string {
  const lines = [
    `TITLE "${title.replaceAll('"', '')}"`,
    `LUT_3D_SIZE ${size}`,
    'DOMAIN_MIN 0 0 0',
    `DOMAIN_MAX ${max} ${max} ${max}`,
  ];
  const number = (at: number) => sixDecimals(data[at] as number);
  const repeats = (at: number) => data[at] === data[at - 3];
  let line = '';
  for (let at = 0; at < data.length; at += 3) {
    // Keys have long stretches that go or stay as a whole.
    const isSame = repeats(at) && repeats(at + 1) && repeats(at + 2);
    if (!isSame) line = `${number(at)} ${number(at + 1)} ${number(at + 2)}`;
    lines.push(line);
  }
  return `${lines.join('\n')}\n`;
}

/** What the lines of a file say, whether it makes sense or not. */
interface CubeText {
  title: string;
  /** 0 where no line names it. */
  size3d: number;
  size1d: number;
  domainMin: Rgb;
  domainMax: Rgb;
  readonly numbers: number[];
}

function readCube(text: string): CubeLut {
  const { title, size3d, size1d, domainMin, domainMax, numbers } = readLines(text);
  if (size3d && size1d) {
    throw new Unusable('it has both a 1D and a 3D size; only one LUT per file is read.');
  }
  const size = size3d || size1d;
  if (!Number.isInteger(size) || size < 2) throw new Unusable('it has no LUT_3D_SIZE or LUT_1D_SIZE line.');
  if (size > (size3d ? MAX_3D : MAX_1D)) throw new Unusable(`its size (${size}) is too big.`);
  const wanted = size3d ? size ** 3 : size;
  const found = numbers.length / 3;
  if (found !== wanted) {
    throw new Unusable(`it should have ${wanted} rows of colours but has ${found}.`);
  }
  if (domainMax.some((max, channel) => max <= (domainMin[channel] as number))) {
    throw new Unusable('its DOMAIN_MAX is not above DOMAIN_MIN.');
  }
  const data = Float32Array.from(numbers);
  return { kind: size3d ? '3d' : '1d', size, data, domainMin, domainMax, title };
}

function readLines(text: string): CubeText {
  const cube: CubeText = {
    title: '',
    size3d: 0,
    size1d: 0,
    domainMin: [0, 0, 0],
    domainMax: [1, 1, 1],
    numbers: [],
  };
  for (const [index, whole] of text.split(/\r\n?|\n/).entries()) {
    const line = whole.trim();
    if (!line || line.startsWith('#')) continue;
    const parts = line.split(/\s+/);
    const keyword = (parts[0] as string).toUpperCase();
    switch (keyword) {
      case 'TITLE':
        cube.title = line.slice(5).trim().replace(/^"/, '').replace(/"$/, '');
        break;
      case 'LUT_3D_SIZE':
        cube.size3d = Number(parts[1]) || 0;
        break;
      case 'LUT_1D_SIZE':
        cube.size1d = Number(parts[1]) || 0;
        break;
      case 'DOMAIN_MIN':
      case 'DOMAIN_MAX': {
        const domain = threeNumbers(parts.slice(1));
        if (!domain) throw new Unusable(`line ${index + 1}: ${keyword} needs three numbers.`);
        cube[keyword === 'DOMAIN_MIN' ? 'domainMin' : 'domainMax'] = domain;
        break;
      }
      case 'LUT_1D_INPUT_RANGE':
      case 'LUT_3D_INPUT_RANGE': {
        const [min, max] = parts.slice(1, 3).map(Number) as [number, number];
        const isRange = Number.isFinite(min + max);
        if (!isRange) throw new Unusable(`line ${index + 1}: ${keyword} needs two numbers.`);
        cube.domainMin = [min, min, min];
        cube.domainMax = [max, max, max];
        break;
      }
      default: {
        // Programs add keywords of their own.
        if (/^[A-Z][A-Z_\d]*$/.test(keyword)) break;
        const entry = threeNumbers(parts);
        if (!entry) throw new Unusable(`line ${index + 1} is not three numbers.`);
        cube.numbers.push(entry[0], entry[1], entry[2]);
      }
    }
  }
  return cube;
}

function threeNumbers(parts: readonly string[]): Rgb | null {
  const numbers: Rgb = [Number(parts[0]), Number(parts[1]), Number(parts[2])];
  return numbers.every(Number.isFinite) ? numbers : null;
}

/** Blends the eight entries around a colour. */
function sample3d(lut: CubeLut, color: Rgb): void {
  const { size, data } = lut;
  const red = placeIn(lut, color, 0);
  const green = placeIn(lut, color, 1);
  const blue = placeIn(lut, color, 2);
  const [r, g, b] = [cellOf(red, size), cellOf(green, size), cellOf(blue, size)];
  color.fill(0);
  for (let corner = 0; corner < 8; corner++) {
    const [dr, dg, db] = [corner & 1, (corner >> 1) & 1, corner >> 2];
    const weight = near(red - r, dr) * near(green - g, dg) * near(blue - b, db);
    if (weight === 0) continue;
    const at = (((b + db) * size + g + dg) * size + r + dr) * 3;
    color[0] += weight * (data[at] as number);
    color[1] += weight * (data[at + 1] as number);
    color[2] += weight * (data[at + 2] as number);
  }
}

/** Each channel has a column of its own. */
function sample1d(lut: CubeLut, color: Rgb): void {
  for (const channel of [0, 1, 2] as const) {
    const place = placeIn(lut, color, channel);
    const cell = cellOf(place, lut.size);
    const before = lut.data[cell * 3 + channel] as number;
    const after = lut.data[(cell + 1) * 3 + channel] as number;
    color[channel] = before + (after - before) * (place - cell);
  }
}

/** Counted in entries. What lies outside the domain counts as its edge. */
function placeIn({ size, domainMin, domainMax }: CubeLut, color: Rgb, channel: 0 | 1 | 2): number {
  const [min, max] = [domainMin[channel], domainMax[channel]];
  return clamp01((color[channel] - min) / (max - min)) * (size - 1);
}

/** The last entry belongs to the cell before it. */
function cellOf(place: number, size: number): number {
  return Math.min(size - 2, Math.floor(place));
}

function near(fraction: number, step: number): number {
  return step ? fraction : 1 - fraction;
}

/** The same number as `toFixed(6)`, in a tenth of the time. Readers take less time for whole ones without decimals. */
function sixDecimals(value: number): string {
  if (Number.isInteger(value)) return String(value);
  const millionths = Math.round(Math.abs(value) * 1e6);
  const whole = Math.floor(millionths / 1e6);
  const sign = value < 0 && millionths > 0 ? '-' : '';
  return `${sign}${whole}.${String(millionths - whole * 1e6).padStart(6, '0')}`;
}
