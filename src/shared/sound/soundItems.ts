// The sounds of an edit as they are heard, one for each clip.

import { fileStretch } from '../compose/fileStretch';
import { type HeardChoice, type HeardClip, heardClips } from '../compose/seenAndHeard';
import { liveDenoise } from '../denoise/liveDenoise';
import type { ClipIndex } from '../project/clipIndex';
import type { Denoise } from '../types/denoise';
import type { Clip } from '../types/project';
import type { SoundItem } from '../types/soundItem';
import type { SoundPoint } from '../types/timing';
import { type SoundKey, soundPoints } from './soundLines';

export function soundItems(index: ClipIndex, choice?: HeardChoice): SoundItem[] {
  return heardClips(index, choice).map(soundItem);
}

/** A sound never holds its ends: where the file has no more, the item starts later or ends sooner. */
export function soundItem(heard: HeardClip): SoundItem {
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
