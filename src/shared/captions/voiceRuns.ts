// Where somebody speaks: where both a sound and what a speech model leaves of it are loud. The model alone takes music for a
// voice, and loudness alone takes traffic that swells.

import { SpanList } from '../project/spanList';
import { percentile } from '../sound/peakMath';
import type { Voice } from './wordTimes';

export const LEVEL_FRAME_SEC = 0.01;
/** The longest quiet stretch within one stretch of voice: 0.06 s. */
const HOLE_FRAMES = 6;
/** What is loud for a shorter time, such as the click of a mouse, is no voice. */
const MIN_FRAMES = 5;

/** In dB below full scale, frame by frame. */
export interface HeardLevels {
  readonly sound: Float32Array;
  readonly speech: Float32Array;
}

/** Every stretch of voice, in order. Short holes part none. */
export function voiceRuns(levels: HeardLevels): Voice {
  const isVoice = voiceIn(levels);
  const runs: { first: number; end: number }[] = [];
  for (let frame = 0; frame < levels.sound.length; frame += 1) {
    if (!isVoice(frame)) continue;
    const last = runs.at(-1);
    if (last && frame - last.end <= HOLE_FRAMES) last.end = frame + 1;
    else runs.push({ first: frame, end: frame + 1 });
  }
  return new SpanList(
    runs
      .filter(({ first, end }) => end - first >= MIN_FRAMES)
      .map(({ first, end }) => ({ startSec: first * LEVEL_FRAME_SEC, endSec: end * LEVEL_FRAME_SEC })),
  );
}

/** How much of what is heard is somebody who speaks, 0 to 1. */
export function voiceShare(levels: HeardLevels): number {
  const isVoice = voiceIn(levels);
  const voice = levels.speech.filter((_, frame) => isVoice(frame));
  return voice.length === 0 ? 0 : powerOf(voice) / powerOf(levels.sound);
}

function voiceIn({ sound, speech }: HeardLevels): (frame: number) => boolean {
  const soundDb = voiceThresholdDb(sound);
  const speechDb = voiceThresholdDb(speech);
  return (frame) => (sound[frame] as number) >= soundDb && (speech[frame] as number) >= speechDb;
}

/** From this level on a frame counts as loud: not quite half way from the quiet moments to the loud ones. */
function voiceThresholdDb(levels: Float32Array): number {
  const sorted = levels.toSorted();
  const quietDb = percentile(sorted, 0.2) ?? 0;
  const loudDb = percentile(sorted, 0.9) ?? 0;
  return Math.max(-50, quietDb + 6, quietDb + 0.45 * (loudDb - quietDb));
}

function powerOf(levels: Float32Array): number {
  return levels.reduce((sum, level) => sum + 10 ** (level / 10), 0);
}
