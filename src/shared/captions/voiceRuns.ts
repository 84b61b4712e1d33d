// Where somebody speaks, told from how far the sound rises above the noise, in steps of a hundredth of a second.

import { SpanList } from '../project/spanList';
import { percentile } from '../sound/peakMath';
import type { VoiceRises } from './voiceRises';
import type { Voice } from './wordTimes';

export const LEVEL_FRAME_SEC = 0.01;
/** The longest quiet stretch within one stretch of voice. */
const HOLE_SEC = 0.06;
/** A breath is this much softer than the voice. */
const BREATH_DB = 14;
/** Noise may be loud for a moment. */
const MIN_FRAMES = 5;
/** In loud noise a soft word rises hardly more than this. */
const SOFT_WORD_DB = 5;
/** The soft sounds that it begins and ends with. */
const SOFT_SOUND_DB = 2.5;
/** Where only a few words are said, noise that swells rises as far. */
const FEW_WORDS_DB = 6;
/** Where there is talk, a fifth of all moments rise further than this. Noise alone sways less. */
const TALK_DB = 2.5;
/** Voice rises this much of the way from the noise to the loud moments. */
const VOICE_SHARE = 0.38;

/** Every stretch of voice, in order. Short holes part none. */
export function voiceRuns({ rises, swells }: VoiceRises): Voice {
  const quietDb = levelAt(0.2, rises);
  const leastDb = levelAt(0.8, rises) - quietDb < TALK_DB ? FEW_WORDS_DB : SOFT_SOUND_DB;
  const loudness = rises.map((rise, frame) => rise + (swells[frame] as number));
  const loudDb = levelAt(0.9, loudness);
  const isVoice = (frame: number) => {
    const riseDb = (rises[frame] as number) - quietDb;
    // The louder the noise is by then, the less a voice rises above it.
    return riseDb >= Math.max(leastDb, VOICE_SHARE * (loudDb - (swells[frame] as number) - quietDb));
  };
  const voiced = loudness.filter((_, frame) => isVoice(frame));
  const breathDb = levelAt(0.9, voiced) - BREATH_DB;
  const runs: { first: number; end: number }[] = [];
  for (let frame = 0; frame < rises.length; frame += 1) {
    if (!isVoice(frame)) continue;
    const last = runs.at(-1);
    if (last && (frame - last.end) * LEVEL_FRAME_SEC <= HOLE_SEC) last.end = frame + 1;
    else runs.push({ first: frame, end: frame + 1 });
  }
  const words = runs
    .filter(
      ({ first, end }) =>
        end - first >= MIN_FRAMES &&
        levelAt(1, rises.subarray(first, end)) >= quietDb + SOFT_WORD_DB &&
        levelAt(1, loudness.subarray(first, end)) >= breathDb,
    )
    .map(({ first, end }) => ({ startSec: first * LEVEL_FRAME_SEC, endSec: end * LEVEL_FRAME_SEC }));
  return new SpanList(words);
}

/** The level that this share of all frames lies at or below. */
function levelAt(share: number, levels: Float32Array): number {
  return percentile(levels.toSorted(), share) ?? 0;
}
