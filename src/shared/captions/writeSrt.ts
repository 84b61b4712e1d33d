import type { CaptionCue } from '../types/captions';

/** The text of an SRT file; the lines are numbered in the given order. */
export function toSrt(cues: readonly CaptionCue[]): string {
  return cues
    .map(({ startSec, endSec, text }, index) =>
      [index + 1, `${formatSrtTime(startSec)} --> ${formatSrtTime(endSec)}`, text.trim(), ''].join('\r\n'),
    )
    .join('\r\n');
}

function formatSrtTime(sec: number): string {
  const ms = Math.max(0, Math.round(sec * 1000));
  const part = (unitMs: number, count: number, digits = 2) =>
    `${Math.floor(ms / unitMs) % count}`.padStart(digits, '0');
  return `${part(3_600_000, Infinity)}:${part(60_000, 60)}:${part(1000, 60)},${part(1, 1000, 3)}`;
}
