// Voice between two words for which the recogniser wrote none: most likely a filler sound.

import type { CaptionWord, FillerMark } from '../types/captions';
import type { Voice } from './wordTimes';

/** Taken off each end of the space between two words. */
const GAP_EDGE_PAD_SEC = 0.08;
const GAP_MIN_SEC = 0.15;
const GAP_MAX_SEC = 1.2;
/** Voice that touches an end of the space is most likely part of a word, unless it lasts this long. */
const EDGE_MIN_SEC = 0.3;
const HAIR_SEC = 1e-6;
/** Voice between words that are further apart is most likely music. */
const SPACE_MAX_SEC = 5;
/** Whoever speaks on for longer has said something. */
const MISSED_SEC = 1.5;

/** How long somebody speaks without a word written down. Takes the words in order. */
export function missedSec(words: readonly CaptionWord[], voice: Voice): number {
  const ends = [0, ...words.map(({ endSec }) => endSec)];
  return ends.reduce((sum, fromSec, at) => {
    const toSec = words[at]?.startSec ?? Infinity;
    const runs = voice.between(fromSec, toSec);
    const sec = runs.reduce(
      (all, run) => all + Math.min(run.endSec, toSec) - Math.max(run.startSec, fromSec),
      0,
    );
    return sec > MISSED_SEC ? sum + sec : sum;
  }, 0);
}

/** Takes the words in order. */
export function gapFillers(words: readonly CaptionWord[], voice: Voice): FillerMark[] {
  return words.slice(1).flatMap((next, at) => {
    const fromSec = (words[at]?.endSec ?? 0) + GAP_EDGE_PAD_SEC;
    const toSec = next.startSec - GAP_EDGE_PAD_SEC;
    if (toSec - fromSec < GAP_MIN_SEC || toSec - fromSec > SPACE_MAX_SEC) return [];
    return voice.between(fromSec, toSec).flatMap((run) => {
      const startSec = Math.max(run.startSec, fromSec);
      const endSec = Math.min(run.endSec, toSec);
      const isAtEdge = run.startSec < fromSec || run.endSec > toSec;
      const durSec = endSec - startSec + HAIR_SEC;
      if (durSec < (isAtEdge ? EDGE_MIN_SEC : GAP_MIN_SEC) || durSec > GAP_MAX_SEC) return [];
      return [{ startSec, endSec, kind: 'gap', text: '' } as const];
    });
  });
}

/** A gap in which a filler word was heard as well is that word. */
export function mergeFillers(heard: readonly FillerMark[], gaps: readonly FillerMark[]): FillerMark[] {
  const isHeard = (gap: FillerMark) =>
    heard.some(({ startSec, endSec }) => startSec < gap.endSec && gap.startSec < endSec);
  return [...heard, ...gaps.filter((gap) => !isHeard(gap))].sort((a, b) => a.startSec - b.startSec);
}
