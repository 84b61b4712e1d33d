// Phones film brighter light and purer colours than an ordinary screen shows. A table for FFmpeg brings such
// pictures down to what Chromium shows of them on such a screen. The curve was found by measuring that.

import { join } from 'node:path';
import { type Rgb, times } from '#shared/grade/rgb';
import { EXACT_COLORS } from '../ffmpeg/exactColors';
import type { FfprobeStream } from '../ffmpeg/runFfprobe';
import { writeWholeFile } from '../files/partFile';
import { screenValue } from './screenValue';

/** How much light a stored value from 0 to 1 stands for. 1 is that of white paper, on which films are graded. */
const LIGHT = {
  /** HLG; its middle tones depend on how bright a screen is, here one of the usual 1000 nits. */
  'arib-std-b67': (stored: Rgb) => {
    const scene = stored.map((value) =>
      value <= 0.5 ? value ** 2 / 3 : (Math.exp((value - 0.55991073) / 0.17883277) + 0.28466892) / 12,
    ) as Rgb;
    const [red, green, blue] = scene;
    const boost = PEAK * (0.2627 * red + 0.678 * green + 0.0593 * blue) ** 0.2;
    return scene.map((value) => value * boost) as Rgb;
  },
  /** PQ. */
  smpte2084: (stored: Rgb) =>
    stored.map((value) => {
      const root = value ** (1 / 78.84375);
      const share = Math.max(0, root - 0.8359375) / (18.8515625 - 18.6875 * root);
      return (share ** (1 / 0.1593017578125) * 10_000) / PAPER_NITS;
    }) as Rgb,
};

export type HdrKind = keyof typeof LIGHT;

const PAPER_NITS = 203;
const PEAK = 1000 / PAPER_NITS;
/** Where the straight part of the curve and its level end would meet if they were not rounded. */
const BEND = 1.65;

const BT2020_TO_BT709 = [
  [1.660491, -0.587641, -0.07285],
  [-0.12455, 1.1329, -0.008349],
  [-0.018151, -0.100579, 1.11873],
] as const;

/** Steps of the table along each colour. */
const STEPS = 33;

/** Null for ordinary movies. */
export function hdrKind({ color_transfer = '' }: FfprobeStream): HdrKind | null {
  return Object.hasOwn(LIGHT, color_transfer) ? (color_transfer as HdrKind) : null;
}

/** Needs the table in the folder in which FFmpeg works: a path would have to be written in its own way. */
export function hdrFilter(kind: HdrKind): string {
  const toRgb = `scale=in_color_matrix=bt2020:${EXACT_COLORS},format=gbrp10le`;
  return `${toRgb},lut3d=${kind}.cube,scale=out_color_matrix=bt709:${EXACT_COLORS},format=yuv420p`;
}

/** Answers the table's path. */
export async function writeHdrTable(folder: string, kind: HdrKind): Promise<string> {
  const steps = Array.from({ length: STEPS }, (_, step) => step / (STEPS - 1));
  const lines = steps.flatMap((blue) =>
    steps.flatMap((green) => steps.map((red) => row(onScreen(kind, [red, green, blue])))),
  );
  const path = join(folder, `${kind}.cube`);
  await writeWholeFile(path, [`LUT_3D_SIZE ${STEPS}`, ...lines, ''].join('\n'));
  return path;
}

function row(color: Rgb): string {
  return color.map((value) => value.toFixed(5)).join(' ');
}

/** What an ordinary screen can't show lies outside 0 to 1: cut off here, it would bend the colours beside it. */
function onScreen(kind: HdrKind, stored: Rgb): Rgb {
  const light = LIGHT[kind](stored);
  const brightest = Math.max(...light);
  const share = brightest > 0 ? dimmed(brightest) / brightest : 0;
  return times(BT2020_TO_BT709, light.map((value) => value * share) as Rgb).map(screenValue) as Rgb;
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
