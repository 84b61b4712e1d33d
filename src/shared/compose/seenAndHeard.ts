// Which clips are seen and which are heard. Whatever shows, plays, writes or searches the edit asks here.

import type { ClipIndex } from '../project/clipIndex';
import { everAudible } from '../sound/soundLines';
import { clipDurationSec } from '../speed/clipTime';
import type { ColorGrade } from '../types/grade';
import type { Clip, MediaAsset, Track } from '../types/project';
import type { ClipWindow } from '../types/timing';

export interface HeardClip {
  clip: Clip;
  asset: MediaAsset;
  /** When it is there, with what its transitions add. */
  window: ClipWindow;
}

export interface SeenClip extends HeardClip {
  /** Its track's, where that changes anything. */
  grade: ColorGrade | null;
}

/** A stretch of timeline seconds; the whole edit when nothing is said. */
interface Stretch {
  readonly fromSec?: number;
  readonly toSec?: number;
}

export interface HeardChoice extends Stretch {
  /** Takes in what is muted or turned down. */
  readonly withSilent?: boolean;
}

/** Shorter clips are neither seen nor heard. */
const MIN_CLIP_SEC = 0.001;

/** The bottom track's first and on each track by start. */
export function seenClips(index: ClipIndex, stretch: Stretch = {}): SeenClip[] {
  return index.project.tracks.toReversed().flatMap((track) => {
    if (track.kind !== 'video' || track.hidden) return [];
    const grade = index.grade(track);
    return clipsOn(index, track, stretch)
      .filter(({ asset }) => asset.hasVideo)
      .map((clip) => ({ ...clip, grade }));
  });
}

/** On each track by start. */
export function heardClips(
  index: ClipIndex,
  { withSilent = false, ...stretch }: HeardChoice = {},
): HeardClip[] {
  return index.project.tracks.flatMap((track) => {
    if (track.kind !== 'audio' || (track.muted && !withSilent)) return [];
    return clipsOn(index, track, stretch).filter(
      ({ clip, asset }) => asset.hasAudio && (withSilent || (!clip.muted && everAudible(clip))),
    );
  });
}

function clipsOn(
  index: ClipIndex,
  track: Track,
  { fromSec = Number.NEGATIVE_INFINITY, toSec = Number.POSITIVE_INFINITY }: Stretch,
): HeardClip[] {
  return index.openBetween(track.id, fromSec, toSec).flatMap(({ clip }) => {
    const asset = index.asset(clip.assetId);
    if (!asset || clipDurationSec(clip) < MIN_CLIP_SEC) return [];
    return { clip, asset, window: index.window(clip) };
  });
}
