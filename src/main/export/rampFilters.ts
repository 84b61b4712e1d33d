// Clips whose speed changes while they play.

import { pieceSource, pieceTime } from '#shared/speed/speedRamp';
import type { SpeedPiece } from '#shared/types/timing';
import { num } from '../ffmpeg/ffmpegFormat';
import { stepExpr } from '../ffmpeg/stepExpr';
import { tempoFilters, tempoRunUpSec } from './soundFilters';
import type { soundHead } from './soundInputs';

const TINY = 1e-9;

/** The timeline second at which a piece reaches a source time. */
function pieceTimeExpr({ t0, t1, v0, v1, s0 }: SpeedPiece, sourceTime: string): string {
  const accel = (v1 - v0) / (t1 - t0);
  const since = `(${sourceTime}-${num(s0)})`;
  if (Math.abs(accel) < TINY) return `(${num(t0)}+${since}/${num(v0)})`;
  const speed = `sqrt(max(0,${num(v0 * v0)}+${num(2 * accel)}*${since}))`;
  return `(${num(t0)}+(${speed}-${num(v0)})/${num(accel)})`;
}

function rampTimeExpr(ramp: readonly SpeedPiece[], sourceTime: string): string {
  const steps = ramp.slice(0, -1).map((piece) => ({
    below: num(pieceSource(piece, piece.t1 - piece.t0)),
    text: pieceTimeExpr(piece, sourceTime),
  }));
  return stepExpr(sourceTime, steps, pieceTimeExpr(ramp.at(-1) as SpeedPiece, sourceTime));
}

export function rampVideoFilters(ramp: readonly SpeedPiece[], contentSec: number): string[] {
  return [`setpts='${rampTimeExpr(ramp, 'T')}/TB'`, `trim=end=${num(contentSec)}`];
}

/** Sound cannot glide in tempo, so a changing speed becomes short steps of steady tempo. */
export interface TempoStep {
  /** Source seconds from the sound's start. */
  fromSourceSec: number;
  /** Infinite for the last step, as is its length. */
  toSourceSec: number;
  timelineSec: number;
  tempo: number;
}

const RAMP_STEP_SEC = 0.1;
/** A step goes over into the next one: their waves never meet. */
const OVERLAP_SEC = 0.01;
const OVERLAP = `acrossfade=d=${OVERLAP_SEC}:c1=hsin:c2=hsin`;
/** A tempo filter crackles where it ends, too: it gets so much more of the source. */
const RUN_OUT_SEC = 0.1;
const MIN_STEP_SOURCE_SEC = 0.1;
const MAX_STEPS_PER_PIECE = 100;

export function tempoSteps(ramp: readonly SpeedPiece[], durSec: number): TempoStep[] {
  const steps: TempoStep[] = [];
  for (const piece of ramp) {
    if (piece.t0 >= durSec - TINY) break;
    const spanSec = Math.min(piece.t1, durSec) - piece.t0;
    const isSteady = Math.abs(piece.v1 - piece.v0) < TINY || piece.t1 === Number.POSITIVE_INFINITY;
    if (isSteady) steps.push(tempoStep(piece, 0, spanSec));
    else steps.push(...glideSteps(piece, spanSec));
  }
  const last = steps.at(-1);
  if (last) {
    last.toSourceSec = Number.POSITIVE_INFINITY;
    last.timelineSec = Number.POSITIVE_INFINITY;
  }
  return steps;
}

function tempoStep(piece: SpeedPiece, fromSec: number, toSec: number): TempoStep {
  const fromSourceSec = pieceSource(piece, fromSec);
  const toSourceSec = pieceSource(piece, toSec);
  const timelineSec = toSec - fromSec;
  return { fromSourceSec, toSourceSec, timelineSec, tempo: (toSourceSec - fromSourceSec) / timelineSec };
}

function glideSteps(piece: SpeedPiece, spanSec: number): TempoStep[] {
  const steps: TempoStep[] = [];
  const shortestSec = Math.max(RAMP_STEP_SEC, spanSec / MAX_STEPS_PER_PIECE);
  const endSource = pieceSource(piece, spanSec);
  for (let atSec = 0; atSec < spanSec - TINY; ) {
    const source = pieceSource(piece, atSec);
    const enoughSourceSec = pieceTime(piece, source - piece.s0 + MIN_STEP_SOURCE_SEC);
    let toSec = Math.min(spanSec, Math.max(atSec + shortestSec, enoughSourceSec));
    const isRestShort =
      spanSec - toSec < shortestSec / 2 || endSource - pieceSource(piece, toSec) < MIN_STEP_SOURCE_SEC;
    if (isRestShort) toSec = spanSec;
    steps.push(tempoStep(piece, atSec, toSec));
    atSec = toSec;
  }
  return steps;
}

/** The lines from an input to an output of a sound whose speed changes; `id` keeps their labels apart. */
export function rampAudioLines(
  input: string,
  { filters: before, earlySec }: ReturnType<typeof soundHead>,
  ramp: readonly SpeedPiece[],
  durSec: number,
  id: number,
  after: readonly string[],
  output: string,
): string[] {
  const steps = tempoSteps(ramp, durSec);
  const tail = [`atrim=end=${num(durSec)}`, 'asetpts=PTS-STARTPTS', ...after].join(',');
  const labels = (letter: string) => steps.map((_, k) => `[r${id}${letter}${k}]`);
  const sources = labels('s');
  const played = labels('t');
  const joined = [played[0], ...labels('j').slice(1)];
  return [
    `${input}${[...before, `asplit=${steps.length}`].join(',')}${sources.join('')}`,
    ...steps.map((step, k) => `${sources[k]}${stepFilters(step, earlySec).join(',')}${played[k]}`),
    ...played.slice(1).map((next, k) => `${joined[k]}${next}${OVERLAP}${joined[k + 1]}`),
    `${joined.at(-1)}${tail}${output}`,
  ];
}

/** Filters for one step of a sound that begins `earlySec` after the start of its input. */
function stepFilters(
  { fromSourceSec, toSourceSec, timelineSec, tempo }: TempoStep,
  earlySec: number,
): string[] {
  const fromSec = earlySec + fromSourceSec;
  const runUpSec = Math.min(fromSec, tempoRunUpSec(tempo));
  const start = `atrim=start=${num(fromSec - runUpSec)}`;
  const played = ['asetpts=PTS-STARTPTS', ...tempoFilters(tempo, runUpSec)];
  if (toSourceSec === Number.POSITIVE_INFINITY) return [start, ...played];
  return [
    `${start}:end=${num(earlySec + toSourceSec + RUN_OUT_SEC * Math.max(1, tempo))}`,
    ...played,
    'apad',
    `atrim=end=${num(timelineSec + OVERLAP_SEC)}`,
  ];
}
