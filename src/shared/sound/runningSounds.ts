// The sounds of an export, without the clicks that cuts would make.

import { type HeardClip, heardClips } from '../compose/seenAndHeard';
import type { ClipIndex } from '../project/clipIndex';
import { isSampled } from '../speed/sampledSpeed';
import { hasSpeedRamp } from '../speed/speedRamp';
import type { Clip } from '../types/project';
import type { SoundItem } from '../types/soundItem';
import { type Fade, JOIN_EPS } from '../types/timing';
import { soundItem } from './soundItems';

/** Clips of a track that are heard as one sound. */
interface Run {
  item: SoundItem;
  readonly first: HeardClip;
  last: HeardClip;
}

/** A sound that runs on as it was in the next clip is one item; the others end softly. */
export function runningSounds(index: ClipIndex): SoundItem[] {
  const runs: Run[] = [];
  for (const last of heardClips(index)) {
    const item = soundItem(last);
    const run = runs.at(-1);
    if (run && runsOn(run.item, item)) Object.assign(run, { item: joined(run.item, item), last });
    else runs.push({ item, first: last, last });
  }
  return runs.map((run) => ({ ...run.item, fades: [...run.item.fades, ...softCuts(run, index)] }));
}

function runsOn(item: SoundItem, next: SoundItem): boolean {
  const { startSec, durSec, sourceInSec, speed } = item;
  const atSec = next.startSec - startSec;
  return (
    Math.abs(atSec - durSec) < JOIN_EPS &&
    Math.abs(next.sourceInSec - sourceInSec - atSec * speed) < JOIN_EPS &&
    item.fades.every(({ dir }) => dir === 'in') &&
    next.fades.every(({ dir }) => dir === 'out') &&
    settings(item) !== null &&
    settings(item) === settings(next)
  );
}

/** All else by which a sound is made; null when it changes on the way. */
function settings(item: SoundItem): string | null {
  const { trackId, path, speed, ramp, volume, lowCutHz, highCutHz, denoise } = item;
  if (ramp || isSampled(speed) || item.volumeLine || item.lowCutLine || item.highCutLine) return null;
  return JSON.stringify([trackId, path, speed, volume, lowCutHz, highCutHz, denoise]);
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

/** Where the sound begins or ends in the middle of its file, unless it fades there or the next clip takes up its wave. */
function softCuts({ item, first, last }: Run, index: ClipIndex): Fade[] {
  const { startSec, durSec, fades } = item;
  const endSec = startSec + durSec;
  const isHard = (dir: Fade['dir']) => fades.every((fade) => fade.dir !== dir);
  const cuts: Fade[] = [];
  const isCutIn = first.clip.sourceInSec > 0 && !meets(index.touchingBefore(first.clip), first.clip);
  const isCutOut =
    last.clip.sourceOutSec < last.asset.durationSec && !meets(last.clip, index.touchingAfter(last.clip));
  if (isCutIn && isHard('in')) {
    cuts.push({ kind: 'alpha', dir: 'in', fromSec: startSec, toSec: startSec + SOFT_CUT_SEC });
  }
  if (isCutOut && isHard('out')) {
    cuts.push({ kind: 'alpha', dir: 'out', fromSec: endSec - SOFT_CUT_SEC, toSec: endSec });
  }
  return cuts;
}

/** Whether two pieces of a file meet in the same wave. Another tempo begins anew in each piece, and finds other waves. */
function meets(clip?: Clip, next?: Clip): boolean {
  if (!clip || !next || ![clip, next].every(isAsRecorded)) return false;
  return clip.assetId === next.assetId && Math.abs(next.sourceInSec - clip.sourceOutSec) < JOIN_EPS;
}

function isAsRecorded(clip: Clip): boolean {
  return clip.speed === 1 && !hasSpeedRamp(clip);
}
