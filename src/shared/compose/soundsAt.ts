// Which clips are heard at a time, and how each of them sounds then.

import { ClipIndex } from '../project/clipIndex';
import { soundAtOffset, volumeAtOffset } from '../sound/soundLines';
import { clipSampled, playedSourceAt } from '../speed/sampledSpeed';
import { comesWithin, fadeAt, windowContains } from '../transitions/clipWindow';
import { type Clip, type Project, TIME_EPS } from '../types/project';
import { SAMPLE_SEC } from '../types/timing';
import { type HeardClip, heardClips } from './seenAndHeard';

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

export function soundsAt(project: Project, sec: number, index = new ClipIndex(project)): SoundAt[] {
  return openWindows(index, sec).flatMap((heard) => {
    const { clip, asset, window } = heard;
    const sourceSec = playedSourceAt(clip, sec);
    const isInFile = sourceSec >= 0 && (asset.durationSec <= 0 || sourceSec <= asset.durationSec);
    if (!isInFile) return [];
    const offsetSec = sec - clip.timelineStartSec;
    return {
      ...heard,
      sample: sampleAt(clip, sec),
      untilSec: Math.min(window.endSec, sampleEndSec(clip, sec)),
      gain: volumeAtOffset(clip, offsetSec) * fadeAt(window, sec).alpha,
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
  const clips = heardClips(index, { fromSec: sec, toSec: sec + aheadSec }).map((sound) => ({
    ...sound,
    startSec: sound.window.startSec,
  }));
  const samples = openWindows(index, sec)
    .map((sound) => ({ ...sound, startSec: sampleEndSec(sound.clip, sec) }))
    .filter(({ startSec, window }) => startSec < window.endSec);
  return [...clips, ...samples]
    .filter(({ startSec }) => comesWithin(startSec, sec, aheadSec))
    .map((sound) => ({
      ...sound,
      sample: sampleAt(sound.clip, sound.startSec),
      startSourceSec: Math.max(0, playedSourceAt(sound.clip, sound.startSec)),
    }));
}

function openWindows(index: ClipIndex, sec: number): HeardClip[] {
  return heardClips(index, { fromSec: sec, toSec: sec + TIME_EPS }).filter(({ window }) =>
    windowContains(window, sec),
  );
}

function sampleAt(clip: Clip, sec: number): number {
  return clipSampled(clip) ? Math.floor((sec - clip.timelineStartSec) / SAMPLE_SEC) : 0;
}

function sampleEndSec(clip: Clip, sec: number): number {
  return clipSampled(clip) ? clip.timelineStartSec + (sampleAt(clip, sec) + 1) * SAMPLE_SEC : Infinity;
}
