// A clip's speed over its time on the timeline, and how far into its source it has played by then. Between
// two points of the speed line the source moves with constant acceleration.

import { blendNumbers, valueLine, valueOnLine } from '../lines/valueLine';
import type { Clip, ClipEvent } from '../types/project';
import type { FileStretch, SpeedPiece } from '../types/timing';

export interface SpeedPoint {
  /** An offset from the clip's start in timeline seconds. */
  atSec: number;
  speed: number;
}

/** What decides how a source runs over the timeline. */
export type Paced = Pick<Clip, 'speed' | 'events'>;

const TINY = 1e-12;

/** Null when no event changes the speed. */
export function speedPoints(clip: Paced): SpeedPoint[] | null {
  const line = valueLine(clip.events, eventSpeed, clip.speed);
  return line?.map(({ atSec, value }) => ({ atSec, speed: value })) ?? null;
}

function eventSpeed({ speed }: ClipEvent): number | undefined {
  return typeof speed === 'number' && speed > 0 ? speed : undefined;
}

export function hasSpeedRamp(clip: Paced): boolean {
  return clip.events.some((event) => eventSpeed(event) !== undefined);
}

function speedOnLine(points: readonly SpeedPoint[], atSec: number): number {
  const line = points.map((point) => ({ atSec: point.atSec, value: point.speed }));
  return valueOnLine(line, atSec, blendNumbers);
}

export function speedAtOffset(clip: Paced, offsetSec: number): number {
  const line = valueLine(clip.events, eventSpeed, clip.speed);
  return line ? valueOnLine(line, offsetSec, blendNumbers) : clip.speed;
}

export function endSpeed(clip: Paced & Pick<Clip, 'sourceInSec' | 'sourceOutSec'>): number {
  return speedAtOffset(clip, timelineOffsetFor(clip, clip.sourceOutSec - clip.sourceInSec));
}

export function speedPieces(points: readonly SpeedPoint[]): SpeedPiece[] {
  const knots = [{ atSec: 0, speed: speedOnLine(points, 0) }, ...points.filter(({ atSec }) => atSec >= 0)];
  const pieces: SpeedPiece[] = [];
  let s0 = 0;
  for (const [index, { atSec: t0, speed: v0 }] of knots.entries()) {
    const next = knots[index + 1];
    if (!next) {
      pieces.push({ t0, t1: Number.POSITIVE_INFINITY, v0, v1: v0, s0 });
    } else if (next.atSec - t0 > TINY) {
      pieces.push({ t0, t1: next.atSec, v0, v1: next.speed, s0 });
      s0 += ((v0 + next.speed) / 2) * (next.atSec - t0);
    }
  }
  return pieces;
}

/** 0 for the last piece, which has no end and keeps its speed. */
function acceleration(piece: SpeedPiece): number {
  return (piece.v1 - piece.v0) / (piece.t1 - piece.t0);
}

/** The source offset reached this many timeline seconds after the piece's start. */
export function pieceSource(piece: SpeedPiece, afterSec: number): number {
  const a = acceleration(piece);
  // Also asked for the endless last piece, where 0 times infinity would be no number.
  return piece.s0 + piece.v0 * afterSec + (a === 0 ? 0 : (a * afterSec ** 2) / 2);
}

/** The timeline seconds after the piece's start at which the source has moved on this far from there. */
export function pieceTime(piece: SpeedPiece, sourceSec: number): number {
  const a = acceleration(piece);
  if (Math.abs(a) < TINY) return sourceSec / piece.v0;
  return (Math.sqrt(Math.max(0, piece.v0 ** 2 + 2 * a * sourceSec)) - piece.v0) / a;
}

/** Source seconds from the in point, reached at an offset from the clip's start. */
export function sourceOffsetAt(clip: Paced, offsetSec: number): number {
  const points = offsetSec > 0 ? speedPoints(clip) : null;
  return points ? offsetOnPieces(speedPieces(points), offsetSec) : offsetSec * clip.speed;
}

export function offsetOnPieces(pieces: readonly SpeedPiece[], offsetSec: number): number {
  const piece = pieces.find(({ t1 }) => offsetSec <= t1) as SpeedPiece;
  return pieceSource(piece, offsetSec - piece.t0);
}

/** The offset from the clip's start at which this much of the source has played from the in point. */
export function timelineOffsetFor(clip: Paced, sourceSec: number): number {
  const points = sourceSec > 0 ? speedPoints(clip) : null;
  return points ? timeOnPieces(speedPieces(points), sourceSec) : sourceSec / clip.speed;
}

function timeOnPieces(pieces: readonly SpeedPiece[], sourceSec: number): number {
  const piece = pieces.find((one) => sourceSec <= pieceSource(one, one.t1 - one.t0)) as SpeedPiece;
  return piece.t0 + pieceTime(piece, sourceSec - piece.s0);
}

/** The clip's pieces counted from a start that lies this much earlier, where it plays at its own speed. */
export function layerRamp(clip: Paced, leadSec: number): SpeedPiece[] | null {
  const points = speedPoints(clip);
  if (!points) return null;
  const lead = Math.max(0, leadSec);
  const sourceLead = lead * clip.speed;
  const pieces = speedPieces(points).map((piece) => ({
    ...piece,
    t0: piece.t0 + lead,
    t1: piece.t1 + lead,
    s0: piece.s0 + sourceLead,
  }));
  if (lead > TINY) pieces.unshift({ t0: 0, t1: lead, v0: clip.speed, v1: clip.speed, s0: 0 });
  return pieces;
}

type Pace = Pick<FileStretch, 'speed' | 'ramp'>;

/** Source seconds that have passed this many timeline seconds after the start of a stretch. */
export function layerSourceAt({ speed, ramp }: Pace, offsetSec: number): number {
  return ramp && offsetSec > 0 ? offsetOnPieces(ramp, offsetSec) : offsetSec * speed;
}

/** The timeline seconds after the start of a stretch when this many source seconds have passed. */
export function layerTimeAt({ speed, ramp }: Pace, sourceSec: number): number {
  return ramp && sourceSec > 0 ? timeOnPieces(ramp, sourceSec) : sourceSec / speed;
}
