// PNG files may tell their colours by a few numbers in place of a profile. What counts was measured in Chromium.

import { P3, PAL, type Primaries, primariesTo709, REC709, REC2020, SMPTE_C } from '#shared/grade/primaries';
import { readHead } from '../files/fileHead';
import type { FilmLight } from './lightTables';
import type { Profile } from './photoProfile';
import { pngParts } from './pngParts';
import { screenLight } from './screenValue';

/** FFmpeg would else write a film's own colours into its picture, also when it has converted them. */
export const WITH_SCREEN_COLORS = 'setparams=color_primaries=bt709:color_trc=iec61966-2-1';

const HEAD_BYTES = 64 * 1024;

/** By the numbers that PNG files and films have for them. */
const PRIMARIES: Readonly<Record<number, Primaries>> = {
  1: REC709,
  5: PAL,
  6: SMPTE_C,
  7: SMPTE_C,
  9: REC2020,
  12: P3,
};
const GAMMAS: Readonly<Record<number, number>> = { 1: 2.4, 4: 2.2, 5: 2.8, 6: 2.4, 8: 1, 14: 2.4, 15: 2.4 };
const SCREEN_CURVE = 13;
/** The lights of HDR by their numbers, in FFmpeg's words. */
const HDR: Readonly<Record<number, string>> = { 16: 'smpte2084', 18: 'arib-std-b67' };
const HDR_PRIMARIES: Readonly<Record<number, string>> = { 1: 'bt709', 9: 'bt2020', 12: 'smpte432' };

/** About 1 / 2.2: a file that says no more than this means an ordinary screen. */
const USUAL_POWER = { min: 0.432, max: 0.477 };

/** The colours of HDR are told as the light of a film. */
type PngColors = Profile | Required<FilmLight> | null;

/** Null for a file with a profile or the colours of an ordinary screen, and for any other kind of file. */
export async function readPngColors(path: string): Promise<PngColors> {
  const head = await readHead(path, HEAD_BYTES);
  if (head.toString('latin1', 1, 4) !== 'PNG') return null;
  const parts = pngParts(head);
  const asInFilms = filmColors(parts.get('cICP'));
  if (asInFilms || parts.has('iCCP') || parts.has('sRGB')) return asInFilms;
  return plainColors(parts.get('gAMA'), parts.get('cHRM'));
}

function filmColors([primaries = 0, transfer = 0, matrix, isFull]: Iterable<number> = []): PngColors {
  const pure = PRIMARIES[primaries];
  if (!pure || matrix !== 0 || isFull !== 1) return null;
  if (HDR[transfer]) return { transfer: HDR[transfer], primaries: HDR_PRIMARIES[primaries] };
  const gamma = GAMMAS[transfer];
  if (gamma) return powerOf(gamma, pure);
  return transfer === SCREEN_CURVE ? profileOf(screenLight, pure) : null;
}

function plainColors(gamma?: Buffer, chromaticities?: Buffer): Profile | null {
  const [power = 0] = fractionsIn(gamma);
  const [, , ...pure] = fractionsIn(chromaticities);
  if (power === 0) return null;
  if (pure.length === 6) {
    const at = (index: number) => [pure[index], pure[index + 1]] as const;
    return powerOf(1 / power, [at(0), at(2), at(4)] as Primaries);
  }
  return power > USUAL_POWER.min && power < USUAL_POWER.max ? null : powerOf(1 / power, REC709);
}

function fractionsIn(part: Buffer = Buffer.alloc(0)): number[] {
  return Array.from({ length: Math.floor(part.length / 4) }, (_, at) => part.readUInt32BE(4 * at) / 100_000);
}

function powerOf(gamma: number, primaries: Primaries): Profile {
  return profileOf((stored) => stored ** gamma, primaries);
}

function profileOf(curve: (stored: number) => number, primaries: Primaries): Profile {
  return { curves: [curve, curve, curve], toSrgb: primariesTo709(primaries) };
}
