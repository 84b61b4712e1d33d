// Films differ in how much light their values stand for, and in what their pure red, green and blue look like: those of
// phones reach further than an ordinary screen. A table for FFmpeg brings them down to what Chromium shows of them there
// with a graphics card. The curve for HDR was found by measuring that. The table answers light, not the values for it:
// those bend so sharply near black that what lies between two entries would be wrong.

import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { P3, type Primaries, primariesTo709, REC2020 } from '#shared/grade/primaries';
import { type Rgb, times } from '#shared/grade/rgb';
import { writeWholeFile } from '../files/partFile';
import { screenLight } from './screenValue';

/** What light the stored colours of a film stand for, by FFmpeg's names. */
export interface FilmLight {
  readonly transfer?: string | undefined;
  readonly primaries?: string | undefined;
}

const PAPER_NITS = 203;
const PEAK = 1000 / PAPER_NITS;
/** Where the straight part of the curve and its level end would meet if they were not rounded. */
const BEND = 1.65;

/** How much light the stored values of an HDR film stand for. 1 is that of white paper, on which films are graded. */
const HDR_LIGHT: Readonly<Record<string, (stored: Rgb) => Rgb>> = {
  /** HLG; its middle tones depend on how bright a screen is, here one of the usual 1000 nits. */
  'arib-std-b67': (stored) => {
    const scene = stored.map((value) =>
      value <= 0.5 ? value ** 2 / 3 : (Math.exp((value - 0.55991073) / 0.17883277) + 0.28466892) / 12,
    ) as Rgb;
    const [red, green, blue] = scene;
    const boost = PEAK * (0.2627 * red + 0.678 * green + 0.0593 * blue) ** 0.2;
    return scene.map((value) => value * boost) as Rgb;
  },
  /** PQ. */
  smpte2084: (stored) =>
    stored.map((value) => {
      const root = value ** (1 / 78.84375);
      const share = Math.max(0, root - 0.8359375) / (18.8515625 - 18.6875 * root);
      return (share ** (1 / 0.1593017578125) * 10_000) / PAPER_NITS;
    }) as Rgb,
};

/** The curves of other films are taken for that of a screen, but for these powers. */
const GAMMAS: Readonly<Record<string, number>> = { bt470m: 2.2, bt470bg: 2.8 };

const WIDE: Readonly<Record<string, Primaries>> = { bt2020: REC2020, smpte431: P3, smpte432: P3 };

/** Steps of a table along each colour. */
const STEPS = 41;
/** Enough to tell whether two tables are the same. */
const FEW_STEPS = 5;

export function isHdr({ transfer = '' }: FilmLight): boolean {
  return Object.hasOwn(HDR_LIGHT, transfer);
}

/** Whether a film's light differs from that of ordinary video. */
export function needsTable({ transfer = '', primaries = '' }: FilmLight): boolean {
  return isHdr({ transfer }) || Object.hasOwn(GAMMAS, transfer) || Object.hasOwn(WIDE, primaries);
}

/** Another content gets another name, which also stands in the names of what is made with the table and kept. */
export function tableName(light: FilmLight): string {
  const mark = createHash('sha1').update(tableText(light, FEW_STEPS)).digest('hex').slice(0, 12);
  return `light-${light.primaries}-${light.transfer}-${mark}.cube`;
}

/** For FFmpeg, which has to work in the folder: a path would have to be written in its own way. Answers the path. */
export async function writeLightTable(folder: string, light: FilmLight): Promise<string> {
  const path = join(folder, tableName(light));
  await writeWholeFile(path, tableText(light, STEPS));
  return path;
}

function tableText(light: FilmLight, count: number): string {
  const steps = Array.from({ length: count }, (_, step) => step / (count - 1));
  const toScreen = screenLights(light);
  const lines = steps.flatMap((blue) =>
    steps.flatMap((green) => steps.map((red) => row(toScreen([red, green, blue])))),
  );
  return [`LUT_3D_SIZE ${count}`, ...lines, ''].join('\n');
}

function row(color: Rgb): string {
  return color.map((value) => value.toFixed(5)).join(' ');
}

/** What an ordinary screen can't show lies outside 0 to 1: cut off here, it would bend the colours beside it. */
function screenLights({ transfer = '', primaries = '' }: FilmLight): (stored: Rgb) => Rgb {
  const hdrLight = HDR_LIGHT[transfer];
  const gamut = WIDE[primaries] ?? (hdrLight && !primaries ? REC2020 : null);
  const to709 = gamut && primariesTo709(gamut);
  const lightOf = hdrLight ? (stored: Rgb) => dimmedColor(hdrLight(stored)) : sdrLight(GAMMAS[transfer]);
  return to709 ? (stored) => times(to709, lightOf(stored)) : lightOf;
}

function sdrLight(gamma: number | undefined): (stored: Rgb) => Rgb {
  const light = gamma ? (value: number) => value ** gamma : screenLight;
  return (stored) => stored.map(light) as Rgb;
}

function dimmedColor(light: Rgb): Rgb {
  const brightest = Math.max(...light);
  const share = brightest > 0 ? dimmed(brightest) / brightest : 0;
  return light.map((value) => value * share) as Rgb;
}

/** Up to white paper light is halved, so that the brighter rest finds room; that part is a Bézier curve. */
function dimmed(light: number): number {
  if (light <= 1) return light / 2;
  if (light >= PEAK) return 1;
  const a = 1 - 2 * BEND + PEAK;
  const b = BEND - 1;
  const t = (Math.sqrt(b * b + a * (light - 1)) - b) / a;
  return (1 - t) ** 2 / 2 + t * (1 - t) * BEND + t ** 2;
}
