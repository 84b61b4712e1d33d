// Where somebody speaks, told from how far the sound rises above the noise, in steps of a hundredth of a second.

import { SpanList } from '../project/spanList';
import { percentile } from '../sound/peakMath';
import type { Voice } from './wordTimes';

export const LEVEL_FRAME_SEC = 0.01;
/** The longest quiet stretch within one stretch of voice. */
const HOLE_SEC = 0.06;
/** A breath is this much softer than the voice. */
const BREATH_DB = 14;
/** Noise may be loud for a moment. */
const MIN_FRAMES = 5;
/** In loud noise a soft word rises hardly more than this. */
const SOFT_WORD_DB = 4;
/** Where only a few words are said, noise that swells rises as far. */
const FEW_WORDS_DB = 6;
/** Where there is talk, a fifth of all moments rise further than this. Noise alone sways less. */
const TALK_DB = 3;

/** From this level on a frame counts as voice. */
function voiceThresholdDb(levels: Float32Array): number {
  const sorted = levels.toSorted();
  const levelAt = (share: number) => percentile(sorted, share) ?? 0;
  const quiet = levelAt(0.2);
  const leastDb = levelAt(0.8) - quiet < TALK_DB ? FEW_WORDS_DB : SOFT_WORD_DB;
  return quiet + Math.max(leastDb, 0.45 * (levelAt(0.9) - quiet));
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
