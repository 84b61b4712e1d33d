// A look as a matrix that turns each colour into its tinted one. The preview, the timeline's strip and the export all
// go by it.

import { clampColor, hexToRgb01, LUMA, type Rgb } from '../grade/rgb';
import type { TintLook } from '../types/tint';

/** What one colour of the result takes of the three, and what is added to it. */
type TintRow = readonly [red: number, green: number, blue: number, added: number];
export type TintMatrix = readonly [red: TintRow, green: TintRow, blue: TintRow];

export const IDENTITY_TINT: TintMatrix = scaleOffset(1, 0);

/** One stage after the other; each acts on what the ones before it have made. */
export function tintMatrix(look: TintLook): TintMatrix {
  const { hue, saturation, contrast, brightness, wash, fill } = look;
  const spread = contrastFactor(contrast);
  const stages = [
    hue !== 0 && hueMatrix(hue),
    saturation !== 0 && saturationMatrix(saturation),
    contrast !== 0 && scaleOffset(spread, 0.5 * (1 - spread)),
    brightness !== 0 && scaleOffset(1 - Math.abs(brightness) / 100, Math.max(0, brightness / 100)),
    wash > 0 && washMatrix(wash, look.washColor),
    fill > 0 && fillMatrix(fill, look.fillColor),
  ];
  return stages.reduce<TintMatrix>((before, stage) => (stage ? after(stage, before) : before), IDENTITY_TINT);
}

export function isIdentityTint(matrix: TintMatrix, tolerance = 1e-6): boolean {
  return isSameTint(matrix, IDENTITY_TINT, tolerance);
}

export function isSameTint(one: TintMatrix, other: TintMatrix, tolerance = 1e-6): boolean {
  const values = other.flat();
  return one.flat().every((value, at) => Math.abs(value - (values[at] as number)) <= tolerance);
}

export function applyTint(matrix: TintMatrix, [red, green, blue]: Readonly<Rgb>): Rgb {
  const tinted = matrix.map((row) => row[0] * red + row[1] * green + row[2] * blue + row[3]) as Rgb;
  clampColor(tinted);
  return tinted;
}

/** Turns colours round the grey axis as the browser's own filter does. */
function hueMatrix(degrees: number): TintMatrix {
  const angle = (degrees * Math.PI) / 180;
  const c = Math.cos(angle);
  const s = Math.sin(angle);
  return [
    [0.213 + 0.787 * c - 0.213 * s, 0.715 - 0.715 * c - 0.715 * s, 0.072 - 0.072 * c + 0.928 * s, 0],
    [0.213 - 0.213 * c + 0.143 * s, 0.715 + 0.285 * c + 0.14 * s, 0.072 - 0.072 * c - 0.283 * s, 0],
    [0.213 - 0.213 * c - 0.787 * s, 0.715 - 0.715 * c + 0.715 * s, 0.072 + 0.928 * c + 0.072 * s, 0],
  ];
}

function saturationMatrix(amount: number): TintMatrix {
  const strength = 1 + amount / 100;
  return rows((row, from) => (1 - strength) * LUMA[from] + (row === from ? strength : 0));
}

function contrastFactor(amount: number): number {
  return amount >= 0 ? 1 + (2 * amount) / 100 : 1 + amount / 100;
}

function scaleOffset(scale: number, offset: number): TintMatrix {
  return rows(
    (row, from) => (row === from ? scale : 0),
    () => offset,
  );
}

/** The picture's light through a gel. */
function washMatrix(amount: number, color: string): TintMatrix {
  const share = amount / 100;
  const channels = hexToRgb01(color);
  const brightest = Math.max(...channels);
  return rows((row, from) => {
    const gel = brightest > 0 ? channels[row] / brightest : 0;
    return (row === from ? 1 - share : 0) + share * gel * LUMA[from];
  });
}

function fillMatrix(amount: number, color: string): TintMatrix {
  const share = amount / 100;
  const channels = hexToRgb01(color);
  return rows(
    (row, from) => (row === from ? 1 - share : 0),
    (row) => share * channels[row],
  );
}

type Channel = 0 | 1 | 2;

function rows(
  weight: (row: Channel, from: Channel) => number,
  added: (row: Channel) => number = () => 0,
): TintMatrix {
  const rowOf = (row: Channel): TintRow => [weight(row, 0), weight(row, 1), weight(row, 2), added(row)];
  return [rowOf(0), rowOf(1), rowOf(2)];
}

/** Both in one: `next` acts on what `before` has made. */
function after(next: TintMatrix, before: TintMatrix): TintMatrix {
  const column = (row: Channel, from: 0 | 1 | 2 | 3) =>
    next[row][0] * before[0][from] + next[row][1] * before[1][from] + next[row][2] * before[2][from];
  return rows(column, (row) => column(row, 3) + next[row][3]);
}
