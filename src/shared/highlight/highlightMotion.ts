// How a highlight's light moves, as functions of the time since it began.

import { clamp01, smoothstep } from '../easing';
import { APPEAR_SEC, type HighlightDoc, LEAVE_SEC } from '../types/highlight';

/** All that a light's picture depends on at a moment, besides its document and its place. */
export type LightAt =
  | { look: 'ring'; leave: number; head: number; reveal: number }
  | { look: 'glow'; appear: number; appearRaw: number; leave: number; pulse: number }
  | { look: 'sweep'; appear: number; leave: number; band: number | null };

/** Null before it begins. */
export function lightAt({ look, speed }: HighlightDoc, tSec: number, durSec: number): LightAt | null {
  if (tSec < 0) return null;
  const { appear, appearRaw, appearSec, leave } = envelope(tSec, durSec);
  if (look === 'glow') return { look, appear, appearRaw, leave, pulse: glowPulse(tSec, speed) };
  if (look === 'sweep') return { look, appear, leave, band: sweepPos(tSec, speed) };
  const { head, reveal } = ringHead(tSec, speed, appearSec);
  return { look, leave, head: reveal < 1 ? head : head % 1, reveal };
}

export interface HighlightEnvelope {
  /** How long the light takes to appear. */
  appearSec: number;
  /** How far it has appeared, 0 to 1: evenly, and as it is seen. */
  appearRaw: number;
  appear: number;
  /** 1 until the last moments, 0 at the end. */
  leave: number;
}

/** Short clips fade faster. */
export function envelope(tSec: number, durSec: number): HighlightEnvelope {
  const lengthSec = Math.max(0.001, durSec);
  const appearSec = Math.max(0.001, Math.min(APPEAR_SEC, 0.4 * lengthSec));
  const leaveSec = Math.max(0.001, Math.min(LEAVE_SEC, 0.3 * lengthSec));
  const appearRaw = clamp01(tSec / appearSec);
  return {
    appearSec,
    appearRaw,
    appear: 1 - (1 - appearRaw) ** 3,
    leave: smoothstep((lengthSec - tSec) / leaveSec),
  };
}

/**
 * Where the ring's bright head is, in laps, and how much of the ring it has drawn. It draws one lap while the light
 * appears and comes out of that at its steady speed.
 */
export function ringHead(
  tSec: number,
  speed: number,
  appearSec: number,
): { readonly head: number; readonly reveal: number } {
  const firstLapSec = Math.max(0.001, appearSec);
  if (tSec >= firstLapSec) return { head: 1 + (tSec - firstLapSec) * speed, reveal: 1 };
  const u = clamp01(tSec / firstLapSec);
  const startSlope = 2.2;
  const endSlope = Math.min(3, Math.max(0, speed * firstLapSec));
  const head =
    3 * u ** 2 - 2 * u ** 3 + startSlope * (u ** 3 - 2 * u ** 2 + u) + endSlope * (u ** 3 - u ** 2);
  return { head, reveal: clamp01(head) };
}

/** 0 to 1 and back. */
export function glowPulse(tSec: number, speed: number): number {
  return 0.5 - 0.5 * Math.cos(2 * Math.PI * speed * Math.max(0, tSec));
}

/** How far the bright band has crossed the target, 0 to 1; null while it rests. */
export function sweepPos(tSec: number, speed: number): number | null {
  const activeShare = 0.65;
  const phase = (Math.max(0, tSec) * speed) % 1;
  return phase > activeShare ? null : 0.5 - 0.5 * Math.cos((Math.PI * phase) / activeShare);
}
