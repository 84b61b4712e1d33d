// What one clip's sound passes through: its tempo, its cut-off frequencies and its volume.

import { glide, soundOnLine } from '#shared/sound/soundLines';
import { HIGH_CUT_OFF, LOW_CUT_OFF } from '#shared/types/project';
import type { SoundPoint } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import { volumeLineExpr } from './tweenExpr';

const TINY = 1e-9;

/** One tempo filter covers half to double speed. */
export function atempoChain(speed: number): string[] {
  const filters: string[] = [];
  let rest = speed;
  for (; rest > 2 + TINY; rest /= 2) filters.push('atempo=2');
  for (; rest < 0.5 - TINY; rest *= 2) filters.push('atempo=0.5');
  if (Math.abs(rest - 1) >= TINY) filters.push(`atempo=${num(rest)}`);
  return filters;
}

/** A tempo filter crackles for so long where it begins. */
const CRACKLE_SEC = 0.02;
/** A tempo filter that slows down crackles longer and is early: so much at half speed, thrice that at a quarter. */
const SLOW_CRACKLE_SEC = 0.03;
const SLOW_LEAD_SEC = 0.008;

/** So many seconds of the file a tempo filter wants before what is heard. */
export function tempoRunUpSec(speed: number): number {
  return speed * (CRACKLE_SEC + (SLOW_CRACKLE_SEC + SLOW_LEAD_SEC) * slowness(speed));
}

/** 1 at half speed, 3 at a quarter. */
function slowness(speed: number): number {
  return Math.max(0, 1 / speed - 1);
}

/** Sound at another tempo without its first part, which takes so long in the file. */
export function tempoFilters(speed: number, earlySec: number): string[] {
  const startSec = Math.max(0, earlySec / speed - SLOW_LEAD_SEC * slowness(speed));
  const trimmed = startSec > 0 ? [`atrim=start=${num(startSec)}`, 'asetpts=PTS-STARTPTS'] : [];
  return [...atempoChain(speed), ...trimmed];
}

export function volumeFilters(volume: number, line?: readonly SoundPoint[] | null): string[] {
  if (line?.length) return [`volume=volume='${volumeLineExpr(line)}':eval=frame`];
  return Math.abs(volume - 1) < TINY ? [] : [`volume=${num(volume)}`];
}

export type CutKey = 'lowCutHz' | 'highCutHz';

/** Where a cut stands while its line is off. */
const EDGE_HZ = { lowCutHz: 20, highCutHz: 20000 } as const;
const FILTERS = {
  lowCutHz: { name: 'highpass', mark: 'lc' },
  highCutHz: { name: 'lowpass', mark: 'hc' },
} as const;

/** The time between two commands along a glide. */
const STEP_SEC = 0.05;

export function isOff(key: CutKey, hz: number): boolean {
  return key === 'lowCutHz' ? hz <= LOW_CUT_OFF : hz >= HIGH_CUT_OFF;
}

function cutFreq(key: CutKey, hz: number): number {
  return isOff(key, hz) ? EDGE_HZ[key] : hz;
}

/** `id` tells the filters of several sounds apart, which their commands name. */
export function cutFilters(
  key: CutKey,
  hz: number,
  line: readonly SoundPoint[] | null | undefined,
  id: number,
): string[] {
  const { name, mark } = FILTERS[key];
  if (!line?.length) return isOff(key, hz) ? [] : [`${name}=f=${num(hz)}`];
  if (line.every(({ value }) => isOff(key, value))) return [];
  const filter = `${name}@${mark}${id}`;
  const steps = cutSteps(key, line);
  const commands = steps.map((step) => `${num(step.t)} ${filter} f ${num(step.hz)}`);
  return [`asendcmd=c='${commands.join(';')}'`, `${filter}=f=${num(steps[0]?.hz ?? EDGE_HZ[key])}`];
}

export interface CutStep {
  /** Seconds from the sound's start, from which the frequency holds. */
  t: number;
  hz: number;
}

function cutSteps(key: CutKey, points: readonly SoundPoint[]): CutStep[] {
  const steps: CutStep[] = [{ t: 0, hz: cutFreq(key, soundOnLine(key, points, 0)) }];
  const add = (t: number, value: number) => {
    if (t <= 0) return;
    const last = steps.at(-1) as CutStep;
    const hz = cutFreq(key, value);
    if (t - last.t <= TINY) last.hz = hz;
    else steps.push({ t, hz });
  };
  for (const [index, b] of points.entries()) {
    const a = points[index - 1];
    const spanSec = a ? b.atSec - a.atSec : 0;
    if (a && spanSec > TINY && Math.abs(b.value - a.value) > TINY) {
      for (let after = STEP_SEC; after < spanSec - TINY; after += STEP_SEC) {
        add(a.atSec + after, glide(key, a.value, b.value, after / spanSec));
      }
    }
    add(b.atSec, b.value);
  }
  return steps;
}
