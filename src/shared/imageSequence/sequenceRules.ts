// Which files of a folder are the frames of one video, in which order, and how that video is made and named.

import { SEQUENCE_EXTS, SEQUENCE_FPS_MAX, SEQUENCE_FPS_MIN } from '../types/sequence';

export interface PickedFrames {
  /** In name order. */
  names: string[];
  /** Their common picture type; empty when there are none. */
  type: string;
  /** How many pictures of other types were left out. */
  skipped: number;
}

/** Whole rates that television also plays 1000/1001 times as fast, such as 29.97 for 30. */
const TELEVISION_RATES = [24, 30, 48, 60, 120];
const SAME_RATE = 0.01;

/** In lower case, without the dot; empty for a name without an ending. */
function extOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1).toLowerCase();
}

function typeOf(ext: string): string {
  return { jpeg: 'jpg', tif: 'tiff' }[ext] ?? ext;
}

/** Numbers in names count by their value: shot2 comes before shot10. */
export function compareNames(a: string, b: string): number {
  const runsOfA = runsOf(a);
  const runsOfB = runsOf(b);
  for (const [at, runA] of runsOfA.entries()) {
    const runB = runsOfB[at];
    if (runB === undefined) return 1;
    const order = compareRuns(runA, runB);
    if (order !== 0) return order;
  }
  if (runsOfA.length < runsOfB.length) return -1;
  return a === b ? 0 : a < b ? -1 : 1;
}

function runsOf(name: string): readonly string[] {
  return name.match(/\d+|\D+/g) ?? [];
}

function compareRuns(a: string, b: string): number {
  if (!/^\d/.test(a) || !/^\d/.test(b)) return a.toLowerCase().localeCompare(b.toLowerCase(), 'en');
  const [numberA, numberB] = [BigInt(a), BigInt(b)];
  if (numberA !== numberB) return numberA < numberB ? -1 : 1;
  return a.length - b.length;
}

/** Frames are all of one type: the one that most of the pictures have. */
export function pickFrames(names: readonly string[]): PickedFrames {
  const byType = new Map<string, string[]>();
  for (const name of names) {
    // On disks of another system a Mac puts a small file beside each picture, under the same name.
    if (name.startsWith('.') || !SEQUENCE_EXTS.some((ext) => ext === extOf(name))) continue;
    const type = typeOf(extOf(name));
    byType.set(type, [...(byType.get(type) ?? []), name]);
  }
  const groups = [...byType];
  const [type, frames] = groups.reduce<[string, string[]]>(
    (largest, group) => (group[1].length > largest[1].length ? group : largest),
    ['', []],
  );
  const pictures = groups.reduce((sum, [, group]) => sum + group.length, 0);
  return { names: frames.sort(compareNames), type, skipped: pictures - frames.length };
}

/** What is wrong with a frame rate; empty when nothing is. */
export function fpsProblem(fps: unknown): string {
  if (typeof fps !== 'number' || !Number.isFinite(fps)) return 'Type a frame rate, such as 24.';
  if (fps < SEQUENCE_FPS_MIN || fps > SEQUENCE_FPS_MAX) return 'Frame rate must be 1 to 120 frames a second.';
  return '';
}

/** The rate as FFmpeg reads it, exact where television's rates have no end. */
export function fpsRate(fps: number): string {
  const isNear = (rate: number) => Math.abs(fps - rate) <= SAME_RATE;
  const whole = TELEVISION_RATES.find((rate) => isNear((rate * 1000) / 1001) && !isNear(rate));
  return whole ? `${whole * 1000}/1001` : String(Number(fps.toFixed(3)));
}

/** Windows takes these for devices, whatever ending they have. */
const DEVICE_NAME = /^(con|prn|aux|nul|(com|lpt)[\d¹²³])(?=\s*(\.|$))/i;

/** Without what file names may not hold on some system, and without the ending. */
export function cleanVideoName(name: string): string {
  return name
    .replace(/[<>:"/\\|?*\p{Cc}]/gu, '')
    .trim()
    .replace(/\.mp4$/i, '')
    .replace(/[. ]+$/, '')
    .trim()
    .replace(DEVICE_NAME, '$&_');
}

export function nameProblem(name: string): string {
  return cleanVideoName(name) ? '' : 'Type a name for the finished video.';
}

/** What the video is called unless the user says otherwise. */
export function folderName(folder: string): string {
  const last = folder.split(/[/\\]/).findLast(Boolean);
  return last?.replace(/:$/, '') || 'Sequence';
}
