// Where somebody speaks, told from how loud the sound is in steps of a hundredth of a second.

import { SpanList } from '../project/spanList';
import { percentile, toDb } from '../sound/peakMath';
import type { Voice } from './wordTimes';

const LEVEL_FRAME_SEC = 0.01;
/** What lies below is hardly needed to hear a voice, and may be louder than it. */
const RUMBLE_HZ = 200;
/** The longest quiet stretch within one stretch of voice. */
const HOLE_SEC = 0.06;
/** A breath is this much softer than the voice. */
const BREATH_DB = 14;
/** Noise may be loud for a moment. */
const MIN_FRAMES = 5;
const FULL_SCALE = 32768;

/** The level of each whole frame, in dB below full scale. Rumble and hum count for little. */
export function frameLevelsDb(samples: Int16Array, sampleRate: number): Float32Array {
  const frameLength = samplesInFrame(sampleRate);
  const share = 1 - Math.exp((-2 * Math.PI * RUMBLE_HZ) / sampleRate);
  let rumble = 0;
  return Float32Array.from({ length: Math.floor(samples.length / frameLength) }, (_, frame) => {
    let sum = 0;
    for (const sample of samples.subarray(frame * frameLength, (frame + 1) * frameLength)) {
      rumble += share * (sample - rumble);
      sum += (sample - rumble) ** 2;
    }
    return toDb(Math.sqrt(sum / frameLength) / FULL_SCALE);
  });
}

export function samplesInFrame(sampleRate: number): number {
  return Math.max(1, Math.round(sampleRate * LEVEL_FRAME_SEC));
}

/** From this level on a frame counts as voice. */
export function voiceThresholdDb(levels: Float32Array): number {
  const sorted = levels.toSorted();
  const quiet = percentile(sorted, 0.2) ?? 0;
  const loud = percentile(sorted, 0.9) ?? 0;
  return Math.max(-50, quiet + 6, quiet + 0.45 * (loud - quiet));
}

/** Every stretch of voice, in order. Short holes part none. */
export function voiceRuns(levels: Float32Array): Voice {
  const thresholdDb = voiceThresholdDb(levels);
  const breathDb = (percentile(levels.filter((level) => level >= thresholdDb).sort(), 0.9) ?? 0) - BREATH_DB;
  const runs: { first: number; end: number; loudestDb: number }[] = [];
  for (const [frame, level] of levels.entries()) {
    if (level < thresholdDb) continue;
    const last = runs.at(-1);
    if (last && (frame - last.end) * LEVEL_FRAME_SEC <= HOLE_SEC) {
      last.end = frame + 1;
      last.loudestDb = Math.max(last.loudestDb, level);
    } else {
      runs.push({ first: frame, end: frame + 1, loudestDb: level });
    }
  }
  const voiced = runs
    .filter(({ first, end, loudestDb }) => loudestDb >= breathDb && end - first >= MIN_FRAMES)
    .map(({ first, end }) => ({ startSec: first * LEVEL_FRAME_SEC, endSec: end * LEVEL_FRAME_SEC }));
  return new SpanList(voiced);
}
