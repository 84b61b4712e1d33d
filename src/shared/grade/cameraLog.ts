// Cameras can film in a log curve and in wide colours of their own, which look flat and grey on a screen. This turns
// such colours into those of ordinary video, with the curves and primaries that the makers publish.

import type { CameraLog } from '../types/grade';
import { type Primaries, primariesTo709, REC2020 } from './primaries';
import { applyMatrix, type Matrix, type Rgb } from './rgb';

interface Profile {
  /** From a code value, 0 to 1 of the full range, to light in which 0.18 is mid grey. */
  readonly decode: (code: number) => number;
  readonly gamut: Primaries;
}

const PROFILES: Readonly<Record<Exclude<CameraLog, 'none'>, Profile>> = {
  'arri-logc3': {
    decode: decodeLogC3,
    gamut: [
      [0.684, 0.313],
      [0.221, 0.848],
      [0.0861, -0.102],
    ],
  },
  'arri-logc4': {
    decode: decodeLogC4,
    gamut: [
      [0.7347, 0.2653],
      [0.1424, 0.8576],
      [0.0991, -0.0308],
    ],
  },
  'sony-slog3': {
    decode: decodeSLog3,
    gamut: [
      [0.766, 0.275],
      [0.225, 0.8],
      [0.089, -0.087],
    ],
  },
  'pana-vlog': {
    decode: decodeVLog,
    gamut: [
      [0.73, 0.28],
      [0.165, 0.84],
      [0.1, -0.03],
    ],
  },
  'canon-clog3': {
    decode: decodeCanonLog3,
    gamut: [
      [0.74, 0.27],
      [0.17, 1.14],
      [0.08, -0.1],
    ],
  },
  'apple-log': { decode: decodeAppleLog, gamut: REC2020 },
};

/** Light above it is pressed together, so that what is brighter than white still shows. */
const SHOULDER = 0.6;

const toRec709 = new Map<CameraLog, Matrix>();

/** The same colour as ordinary video; it may still lie a little below 0. */
export function cameraToRec709(camera: CameraLog, color: Readonly<Rgb>): Rgb {
  if (camera === 'none') return [...color];
  const light = color.map((value) => videoToLight(camera, value)) as Rgb;
  lightToRec709(camera, light);
  return light;
}

/** What a camera's value stands for: the first half of the conversion, the same for red, green and blue. */
export function videoToLight(camera: CameraLog, value: number): number {
  return camera === 'none' ? value : decodeLog(camera, legalToCode(value));
}

/** Turns a camera's light into the colours of ordinary video, in place: the second half of the conversion. */
export function lightToRec709(camera: CameraLog, color: Rgb): void {
  if (camera === 'none') return;
  applyMatrix(gamutTo709(camera), color);
  color[0] = rec709Oetf(rollOff(color[0]));
  color[1] = rec709Oetf(rollOff(color[1]));
  color[2] = rec709Oetf(rollOff(color[2]));
}

/** Video leaves room below black and above white, which the log curves count in. */
function legalToCode(value: number): number {
  return (value * 876 + 64) / 1023;
}

export function decodeLog(camera: Exclude<CameraLog, 'none'>, code: number): number {
  return PROFILES[camera].decode(code);
}

export function gamutTo709(camera: Exclude<CameraLog, 'none'>): Matrix {
  const matrix = toRec709.get(camera) ?? primariesTo709(PROFILES[camera].gamut);
  toRec709.set(camera, matrix);
  return matrix;
}

export function rollOff(light: number): number {
  if (light <= SHOULDER) return Math.max(0, light);
  const room = 1 - SHOULDER;
  return SHOULDER + room * (1 - Math.exp(-(light - SHOULDER) / room));
}

export function rec709Oetf(light: number): number {
  return light < 0.018 ? 4.5 * light : 1.099 * light ** 0.45 - 0.099;
}

/** At EI 800. */
function decodeLogC3(code: number): number {
  return code > 5.367655 * 0.010591 + 0.092809
    ? (10 ** ((code - 0.385537) / 0.24719) - 0.052272) / 5.555556
    : (code - 0.092809) / 5.367655;
}

function decodeLogC4(code: number): number {
  const a = (2 ** 18 - 16) / 117.45;
  const b = (1023 - 95) / 1023;
  const c = 95 / 1023;
  if (code >= 0) return (2 ** ((14 * (code - c)) / b + 6) - 64) / a;
  const slope = (7 * Math.LN2 * 2 ** (7 - (14 * c) / b)) / (a * b);
  return code * slope + (2 ** (14 * (-c / b) + 6) - 64) / a;
}

function decodeSLog3(code: number): number {
  const steps = code * 1023;
  const straightUpTo = 171.2102946929;
  return steps >= straightUpTo
    ? 10 ** ((steps - 420) / 261.5) * (0.18 + 0.01) - 0.01
    : ((steps - 95) * 0.01125) / (straightUpTo - 95);
}

function decodeVLog(code: number): number {
  return code < 0.181 ? (code - 0.125) / 5.6 : 10 ** ((code - 0.598206) / 0.241514) - 0.00873;
}

function decodeCanonLog3(code: number): number {
  const curve = (steps: number) => (10 ** (steps / 0.36726845) - 1) / 14.98325;
  if (code < 0.097465473) return -0.9 * curve(0.12783901 - code);
  if (code <= 0.15277891) return (0.9 * (code - 0.12512219)) / 1.9754798;
  return 0.9 * curve(code - 0.12240537);
}

function decodeAppleLog(code: number): number {
  const lowest = -0.05641088;
  const scale = 47.28711236;
  const squareUpTo = scale * (0.01 - lowest) ** 2;
  if (code >= squareUpTo) return 2 ** ((code - 0.69336945) / 0.08550479) - 0.00964052;
  return code > 0 ? Math.sqrt(code / scale) + lowest : lowest;
}
