// Voice between two words for which the recogniser wrote none: most likely a filler sound.

import { percentile, toDb } from '../sound/peakMath';
import type { CaptionWord, FillerMark } from '../types/captions';

/** The sound's loudness is looked at in steps of this length. */
const LEVEL_FRAME_SEC = 0.01;
/** Taken off each end of the space between two words. */
const GAP_EDGE_PAD_SEC = 0.08;
const GAP_MIN_SEC = 0.15;
const GAP_MAX_SEC = 1.2;
/** Voice that touches an end of the space is most likely part of a word, unless it lasts this long. */
const EDGE_MIN_SEC = 0.3;
/** The longest quiet stretch within one stretch of voice. */
const HOLE_SEC = 0.06;
const FULL_SCALE = 32768;

/** From the first frame to before the last. */
type Run = readonly [first: number, end: number];

/** The level of each whole frame, in dB below full scale. */
export function frameLevelsDb(samples: Int16Array, sampleRate: number): Float32Array {
  const frameLength = samplesInFrame(sampleRate);
  return Float32Array.from({ length: Math.floor(samples.length / frameLength) }, (_, frame) => {
    let sum = 0;
    for (let at = frame * frameLength; at < (frame + 1) * frameLength; at++) sum += (samples[at] ?? 0) ** 2;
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

/** Where it is loud between two frames. Short holes part no run. */
function voicedRuns(
  levels: Float32Array,
  first: number,
  end: number,
  thresholdDb: number,
  holeFrames: number,
): Run[] {
  const runs: Run[] = [];
  for (let frame = first; frame < end; frame++) {
    if ((levels[frame] ?? -Infinity) < thresholdDb) continue;
    const last = runs.at(-1);
    if (last && frame - last[1] <= holeFrames) runs[runs.length - 1] = [last[0], frame + 1];
    else runs.push([frame, frame + 1]);
  }
  return runs;
}

export function gapFillers(
  words: readonly CaptionWord[],
  levels: Float32Array,
  thresholdDb = voiceThresholdDb(levels),
  frameSec = LEVEL_FRAME_SEC,
): FillerMark[] {
  const holeFrames = Math.round(HOLE_SEC / frameSec);
  return words.slice(1).flatMap((next, at) => {
    const fromSec = (words[at]?.endSec ?? 0) + GAP_EDGE_PAD_SEC;
    const toSec = next.startSec - GAP_EDGE_PAD_SEC;
    if (toSec - fromSec < GAP_MIN_SEC) return [];
    const first = Math.ceil(fromSec / frameSec);
    const end = Math.min(levels.length, Math.floor(toSec / frameSec));
    return voicedRuns(levels, first, end, thresholdDb, holeFrames)
      .filter((run) => {
        const durSec = (run[1] - run[0]) * frameSec;
        const minSec = run[0] === first || run[1] === end ? EDGE_MIN_SEC : GAP_MIN_SEC;
        return durSec >= minSec && durSec <= GAP_MAX_SEC;
      })
      .map(([from, to]) => ({ startSec: from * frameSec, endSec: to * frameSec, kind: 'gap', text: '' }));
  });
}

/**
 * The recogniser lets a word begin in the pause before it, and often end early. So that a cut along a mark takes the
 * sound and no more, the mark goes to the longest stretch of voice that begins in the word.
 */
export function marksOnVoice(
  heard: readonly FillerMark[],
  words: readonly CaptionWord[],
  levels: Float32Array,
): FillerMark[] {
  const thresholdDb = voiceThresholdDb(levels);
  const frameAt = (sec: number) => Math.min(levels.length, Math.round(sec / LEVEL_FRAME_SEC));
  return heard.map((mark) => {
    const nextSec = words.find(({ startSec }) => startSec > mark.startSec)?.startSec ?? mark.endSec;
    const endFrame = frameAt(Math.max(mark.endSec, nextSec));
    const holeFrames = Math.round(HOLE_SEC / LEVEL_FRAME_SEC);
    const [longest] = voicedRuns(levels, frameAt(mark.startSec), endFrame, thresholdDb, holeFrames)
      .filter(([first]) => first < frameAt(mark.endSec))
      .sort((a, b) => b[1] - b[0] - (a[1] - a[0]));
    if (!longest) return mark;
    return { ...mark, startSec: longest[0] * LEVEL_FRAME_SEC, endSec: longest[1] * LEVEL_FRAME_SEC };
  });
}

/** A gap in which a filler word was heard as well is that word. */
export function mergeFillers(heard: readonly FillerMark[], gaps: readonly FillerMark[]): FillerMark[] {
  const isHeard = (gap: FillerMark) =>
    heard.some(({ startSec, endSec }) => startSec < gap.endSec && gap.startSec < endSec);
  return [...heard, ...gaps.filter((gap) => !isHeard(gap))].sort((a, b) => a.startSec - b.startSec);
}
