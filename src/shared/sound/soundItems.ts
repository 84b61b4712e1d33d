// The sounds of an edit as they are heard, for exports and for whatever follows from what is said.

import { fileStretch } from '../compose/fileStretch';
import { type HeardChoice, type HeardClip, heardClips } from '../compose/seenAndHeard';
import { liveDenoise } from '../denoise/liveDenoise';
import type { ClipIndex } from '../project/clipIndex';
import type { Denoise } from '../types/denoise';
import type { Clip } from '../types/project';
import type { SoundItem } from '../types/soundItem';
import { type Fade, JOIN_EPS, type SoundPoint } from '../types/timing';
import { type SoundKey, soundPoints } from './soundLines';

export function soundItems(index: ClipIndex, choice?: HeardChoice): SoundItem[] {
  return heardClips(index, choice).map((heard) => {
    const item = soundItem(heard);
    return { ...item, fades: [...item.fades, ...softCuts(item, heard, index)] };
  });
}

/** A sound never holds its ends: where the file has no more, the item starts later or ends sooner. */
function soundItem(heard: HeardClip): SoundItem {
  const { clip, asset, window } = heard;
  const stretch = fileStretch(heard);
  const denoise = cleanSetting(clip);
  return {
    clipId: clip.id,
    trackId: clip.trackId,
    path: asset.path,
    ...stretch,
    volume: clip.volume,
    volumeLine: soundLineFrom(clip, 'volume', stretch.leadSec),
    lowCutLine: soundLineFrom(clip, 'lowCutHz', stretch.leadSec),
    highCutLine: soundLineFrom(clip, 'highCutHz', stretch.leadSec),
    fades: window.fades,
    lowCutHz: clip.lowCutHz,
    highCutHz: clip.highCutHz,
    ...(denoise && { denoise }),
  };
}

/** A line of the clip, counted from a sound that starts this much earlier. */
function soundLineFrom(clip: Clip, key: SoundKey, leadSec: number): SoundPoint[] | null {
  return soundPoints(clip, key)?.map(({ atSec, value }) => ({ atSec: atSec + leadSec, value })) ?? null;
}

function cleanSetting(clip: Clip): Denoise | null {
  const denoise = liveDenoise(clip.denoise);
  return denoise && { ...denoise, print: denoise.print && { ...denoise.print } };
}

/** As long as the preview's voices take to come and to go: a wave that is cut off at its height clicks. */
const SOFT_CUT_SEC = 0.003;

/** Where the sound begins or ends in the middle of its file, unless it fades there or runs on in the next clip. */
function softCuts(
  { startSec, durSec }: SoundItem,
  { clip, asset, window }: HeardClip,
  index: ClipIndex,
): Fade[] {
  const endSec = startSec + durSec;
  const isHard = (dir: Fade['dir']) => window.fades.every((fade) => fade.dir !== dir);
  const cuts: Fade[] = [];
  if (clip.sourceInSec > 0 && isHard('in') && !runsOn(index.touchingBefore(clip), clip)) {
    cuts.push({ kind: 'alpha', dir: 'in', fromSec: startSec, toSec: startSec + SOFT_CUT_SEC });
  }
  if (clip.sourceOutSec < asset.durationSec && isHard('out') && !runsOn(clip, index.touchingAfter(clip))) {
    cuts.push({ kind: 'alpha', dir: 'out', fromSec: endSec - SOFT_CUT_SEC, toSec: endSec });
  }
  return cuts;
}

function runsOn(clip?: Clip, next?: Clip): boolean {
  if (!clip || !next) return false;
  return clip.assetId === next.assetId && Math.abs(next.sourceInSec - clip.sourceOutSec) < JOIN_EPS;
}
