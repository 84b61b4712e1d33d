// Which clips are heard at a time, and how each of them sounds then.

import { ClipIndex } from '#shared/project/clipIndex';
import { soundAtOffset } from '#shared/sound/soundLines';
import { clipSampled, playedSourceAt } from '#shared/speed/sampledSpeed';
import { comesWithin, fadeAt, windowContains } from '#shared/transitions/clipWindow';
import type { Clip, MediaAsset, Project } from '#shared/types/project';
import { type ClipWindow, SAMPLE_SEC } from '#shared/types/timing';

export interface HeardClip {
  clip: Clip;
  asset: MediaAsset;
}

/** One sound at a timeline time. */
export interface SoundAt extends HeardClip {
  /** Counts the seconds of a clip that is played in samples; 0 for any other. */
  sample: number;
  /** When this goes over into another sound or into silence. */
  untilSec: number;
  /** Its volume then, times its fades. */
  gain: number;
  lowCutHz: number;
  highCutHz: number;
  /** The second of its file that is heard. */
  sourceSec: number;
}

export interface UpcomingSound extends HeardClip {
  sample: number;
  startSec: number;
  /** The second of its file that will be heard first. */
  startSourceSec: number;
}

interface TimedSound extends HeardClip {
  window: ClipWindow;
}

/** What is heard at some time of this stretch, in the project's order of clips. */
function soundsBetween(index: ClipIndex, fromSec: number, toSec: number): TimedSound[] {
  return index.project.tracks
    .filter(({ kind, muted }) => kind === 'audio' && !muted)
    .flatMap(({ id }) => index.openBetween(id, fromSec, toSec))
    .sort((a, b) => a.order - b.order)
    .flatMap(({ clip }) => {
      const asset = index.asset(clip.assetId);
      return asset && !clip.muted ? { clip, asset, window: index.window(clip) } : [];
    });
}

export function soundsAt(project: Project, sec: number, index = new ClipIndex(project)): SoundAt[] {
  return openWindows(index, sec).flatMap(({ clip, asset, window }) => {
    const sourceSec = playedSourceAt(clip, sec);
    const isInFile = sourceSec >= 0 && (asset.durationSec <= 0 || sourceSec <= asset.durationSec);
    if (!isInFile) return [];
    const offsetSec = sec - clip.timelineStartSec;
    return {
      clip,
      asset,
      sample: sampleAt(clip, sec),
      untilSec: Math.min(window.endSec, sampleEndSec(clip, sec)),
      gain: soundAtOffset(clip, 'volume', offsetSec) * fadeAt(window, sec).alpha,
      lowCutHz: soundAtOffset(clip, 'lowCutHz', offsetSec),
      highCutHz: soundAtOffset(clip, 'highCutHz', offsetSec),
      sourceSec,
    };
  });
}

/** What begins to be heard within the next `aheadSec`: clips, and the next samples of those that are heard. */
export function upcomingSounds(
  project: Project,
  sec: number,
  aheadSec: number,
  index = new ClipIndex(project),
): UpcomingSound[] {
  const clips = soundsBetween(index, sec, sec + aheadSec).map((sound) => ({
    ...sound,
    startSec: sound.window.startSec,
  }));
  const samples = openWindows(index, sec)
    .map((sound) => ({ ...sound, startSec: sampleEndSec(sound.clip, sec) }))
    .filter(({ startSec, window }) => startSec < window.endSec);
  return [...clips, ...samples]
    .filter(({ startSec }) => comesWithin(startSec, sec, aheadSec))
    .map(({ clip, asset, startSec }) => ({
      clip,
      asset,
      sample: sampleAt(clip, startSec),
      startSec,
      startSourceSec: Math.max(0, playedSourceAt(clip, startSec)),
    }));
}

function openWindows(index: ClipIndex, sec: number): TimedSound[] {
  return soundsBetween(index, sec, sec + 0.001).filter(({ window }) => windowContains(window, sec));
}

function sampleAt(clip: Clip, sec: number): number {
  return clipSampled(clip) ? Math.floor((sec - clip.timelineStartSec) / SAMPLE_SEC) : 0;
}

function sampleEndSec(clip: Clip, sec: number): number {
  return clipSampled(clip) ? clip.timelineStartSec + (sampleAt(clip, sec) + 1) * SAMPLE_SEC : Infinity;
}
