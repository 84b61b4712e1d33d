import { MIN_HZ, soundAtOffset, volumeAtOffset } from '#shared/sound/soundLines';
import { type Clip, HIGH_CUT_OFF, LOW_CUT_OFF, MAX_VOLUME } from '#shared/types/project';
import { MAX_HZ } from '../../../state/ops/sound/levels';
import type { SoundLine } from '../overlay';

// Every sound clip carries up to three lines over its waveform: volume, low cut and high cut. Their heights.

/** The part of a tile in which sound values map to heights. */
export interface SoundBox {
  readonly top: number;
  readonly height: number;
}

/** Two cut lines on top of each other are taken together, until the drag tells which one was meant. */
export type LineGrab = SoundLine | 'cutPair';

/** A lower box shows no lines. */
export const MIN_LINES_HEIGHT = 30;
const GRAB_PX = 5.001;
const PAIR_PX = 5;

/** Below the clip's name where there is room for both. */
export function audioLineBox(tileTop: number, tileHeight: number): SoundBox | null {
  const box =
    tileHeight - 26 >= 10
      ? { top: tileTop + 22, height: tileHeight - 26 }
      : { top: tileTop + 4, height: tileHeight - 8 };
  return box.height > 2 ? box : null;
}

/** The lower half holds silence to unchanged, the upper half what is louder. */
export function volumeToY(volume: number, { top, height }: SoundBox): number {
  const held = Math.min(MAX_VOLUME, Math.max(0, volume));
  const share = held <= 1 ? held / 2 : 0.5 + (0.5 * (held - 1)) / (MAX_VOLUME - 1);
  return top + height * (1 - share);
}

export function yToVolume(y: number, box: SoundBox): number {
  const share = shareAt(y, box);
  return share <= 0.5 ? 2 * share : 1 + ((share - 0.5) / 0.5) * (MAX_VOLUME - 1);
}

/** Equal heights are equal musical intervals. */
export function hzToY(hz: number, { top, height }: SoundBox): number {
  const held = Math.min(MAX_HZ, Math.max(MIN_HZ, hz));
  return top + height * (1 - Math.log(held / MIN_HZ) / Math.log(MAX_HZ / MIN_HZ));
}

export function yToHz(y: number, box: SoundBox): number {
  const share = shareAt(y, box);
  // Rounding must not keep the top edge from switching the filter off.
  return share >= 1 ? MAX_HZ : MIN_HZ * (MAX_HZ / MIN_HZ) ** share;
}

function shareAt(y: number, { top, height }: SoundBox): number {
  return Math.min(1, Math.max(0, 1 - (y - top) / height));
}

/** A cut that is off lies on the box's edge. */
export function lineY(clip: Clip, line: SoundLine, box: SoundBox, offsetSec = 0): number {
  if (line === 'volume') return volumeToY(volumeAtOffset(clip, offsetSec), box);
  if (line === 'lowCut') {
    const hz = soundAtOffset(clip, 'lowCutHz', offsetSec);
    return hz <= LOW_CUT_OFF ? box.top + box.height : hzToY(hz, box);
  }
  const hz = soundAtOffset(clip, 'highCutHz', offsetSec);
  return hz >= HIGH_CUT_OFF ? box.top : hzToY(hz, box);
}

/** The line within reach at this height; the volume line where a cut is no nearer. */
export function hitLine(clip: Clip, box: SoundBox, y: number, offsetSec = 0): LineGrab | null {
  if (box.height < MIN_LINES_HEIGHT) return null;
  const volumePx = Math.abs(lineY(clip, 'volume', box, offsetSec) - y);
  const cut = hitCut(lineY(clip, 'lowCut', box, offsetSec), lineY(clip, 'highCut', box, offsetSec), y);
  if (volumePx < GRAB_PX && (!cut || volumePx <= cut.distancePx)) return 'volume';
  return cut?.line ?? null;
}

function hitCut(lowY: number, highY: number, y: number): { line: LineGrab; distancePx: number } | null {
  const lowPx = Math.abs(lowY - y);
  const highPx = Math.abs(highY - y);
  const distancePx = Math.min(lowPx, highPx);
  if (distancePx >= GRAB_PX) return null;
  if (Math.max(lowPx, highPx) >= GRAB_PX) return { line: lowPx < highPx ? 'lowCut' : 'highCut', distancePx };
  if (Math.abs(lowY - highY) <= PAIR_PX) return { line: 'cutPair', distancePx };
  return { line: y < (lowY + highY) / 2 ? 'highCut' : 'lowCut', distancePx };
}
