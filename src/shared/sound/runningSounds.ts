// The sounds of an export, without the clicks that cuts would make.

import { heardClips } from '../compose/seenAndHeard';
import type { ClipIndex } from '../project/clipIndex';
import { isSampled } from '../speed/sampledSpeed';
import { layerSourceAt } from '../speed/speedRamp';
import { HIGH_CUT_OFF, LOW_CUT_OFF } from '../types/project';
import type { SoundItem } from '../types/soundItem';
import { type Fade, JOIN_EPS } from '../types/timing';
import { soundItem } from './soundItems';
import { soundOnLine } from './soundLines';

/** Clips of a track that are heard as one sound. */
interface SoundRun {
  item: SoundItem;
  /** Whether the sound begins or ends in the middle of its file. */
  readonly isCutIn: boolean;
  isCutOut: boolean;
}

/** A sound that runs on as it was in the next clip is one item; the others end softly. */
export function runningSounds(index: ClipIndex): SoundItem[] {
  const runs: SoundRun[] = [];
  for (const heard of heardClips(index)) {
    const item = soundItem(heard);
    const isCutOut = heard.clip.sourceOutSec < heard.asset.durationSec;
    const run = runs.at(-1);
    if (run && runsOn(run.item, item)) Object.assign(run, { item: joined(run.item, item), isCutOut });
    else runs.push({ item, isCutIn: heard.clip.sourceInSec > 0, isCutOut });
  }
  return runs.map((run, at) => softlyCut(run, runs[at - 1]?.item, runs[at + 1]?.item));
}

/** Whether the next sound begins where this one ends, on the timeline and in the file. */
function follows(next: SoundItem, item: SoundItem): boolean {
  const { startSec, durSec, sourceInSec } = item;
  const atSec = next.startSec - startSec;
  return (
    next.trackId === item.trackId &&
    next.path === item.path &&
    Math.abs(atSec - durSec) < JOIN_EPS &&
    Math.abs(next.sourceInSec - sourceInSec - layerSourceAt(item, atSec)) < JOIN_EPS
  );
}

function runsOn(item: SoundItem, next: SoundItem): boolean {
  return (
    follows(next, item) &&
    item.fades.every(({ dir }) => dir === 'in') &&
    next.fades.every(({ dir }) => dir === 'out') &&
    settings(item) !== null &&
    settings(item) === settings(next)
  );
}

/** All else by which a sound is made; null when it changes on the way. */
function settings(item: SoundItem): string | null {
  const { speed, ramp, volume, lowCutHz, highCutHz, denoise } = item;
  if (ramp || isSampled(speed) || item.volumeLine || item.lowCutLine || item.highCutLine) return null;
  return JSON.stringify([speed, volume, lowCutHz, highCutHz, denoise]);
}

function joined(item: SoundItem, next: SoundItem): SoundItem {
  return {
    ...item,
    durSec: next.startSec + next.durSec - item.startSec,
    sourceDurSec: next.sourceInSec + next.sourceDurSec - item.sourceInSec,
    fades: [...item.fades, ...next.fades],
  };
}

/** As long as the preview's voices take to come and to go: a wave that is cut off at its height clicks. */
const SOFT_CUT_SEC = 0.003;

/**
 * Softens a sound that begins or ends in the middle of its file, unless it fades there or its neighbour has the same wave.
 * One that the next clip goes on with lasts until that has come, or a hole would be heard.
 */
function softlyCut({ item, isCutIn, isCutOut }: SoundRun, before?: SoundItem, after?: SoundItem): SoundItem {
  const { startSec, fades } = item;
  const isHard = (dir: Fade['dir']) => fades.every((fade) => fade.dir !== dir);
  const cuts: Fade[] = [];
  let { durSec } = item;
  if (isCutIn && isHard('in') && !meets(before, item)) {
    cuts.push({ kind: 'soft', dir: 'in', fromSec: startSec, toSec: startSec + SOFT_CUT_SEC });
  }
  if (isCutOut && isHard('out') && !meets(item, after)) {
    if (after && follows(after, item)) durSec += SOFT_CUT_SEC;
    const endSec = startSec + durSec;
    cuts.push({ kind: 'soft', dir: 'out', fromSec: endSec - SOFT_CUT_SEC, toSec: endSec });
  }
  return { ...item, durSec, fades: [...fades, ...cuts] };
}

/** A smaller step in volume is not heard. */
const SMALL_STEP = 0.002;

/** Whether two pieces of a file meet in the same wave, equally loud. */
function meets(item?: SoundItem, next?: SoundItem): boolean {
  if (!item || !next || !follows(next, item) || ![item, next].every(isAsRecorded)) return false;
  const step = volumeAt(next, 0) - volumeAt(item, item.durSec);
  return Math.abs(step) < SMALL_STEP && JSON.stringify(item.denoise) === JSON.stringify(next.denoise);
}

/** Another tempo or a filter begins anew in each piece, and makes other waves. */
function isAsRecorded({ speed, ramp, lowCutHz, highCutHz, lowCutLine, highCutLine }: SoundItem): boolean {
  const isFiltered = lowCutHz !== LOW_CUT_OFF || highCutHz !== HIGH_CUT_OFF || lowCutLine || highCutLine;
  return speed === 1 && !ramp && !isFiltered;
}

function volumeAt({ volume, volumeLine }: SoundItem, atSec: number): number {
  return volumeLine ? soundOnLine('volume', volumeLine, atSec) : volume;
}
