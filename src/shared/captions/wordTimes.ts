// When words are said. The recogniser knows it well while somebody speaks on, and is seconds off after a pause.

import type { SpanList } from '../project/spanList';
import type { TimeRange } from '../project/time';
import type { CaptionWord } from '../types/captions';
import { charsIn, FULL_STOP } from './spokenCaptions';
import type { SpokenWord } from './whisperJson';

const MIN_WORD_SEC = 0.04;
/** How long words take, and at most. */
const WORD_SEC = 0.1;
const LETTER_SEC = 0.05;
const SLOW_WORD_SEC = 0.4;
const SLOW_LETTER_SEC = 0.09;
/** A "t" or "k" holds up a word for as long. */
const CLOSURE_SEC = 0.15;
/** Noise may hide more before the "es" of "boxes", but that is over this soon. A filler goes on for longer. */
const SOFT_END_SEC = 0.36;
/** A word that is given this shortly after a stretch of voice is its last one. */
const LATE_SEC = 0.25;
/** The first word of a stretch of voice is given up to this late. */
const FIRST_LATE_SEC = 0.5;

/** Stretches of voice, in order. */
export type Voice = SpanList<TimeRange>;

/** Puts every word where there is voice. */
export function wordsOnVoice(words: readonly SpokenWord[], voice: Voice): SpokenWord[] {
  const placed: SpokenWord[] = [];
  for (const word of words) placed.push({ ...word, startSec: startOf(word, voice, placed.at(-1)) });
  for (const [at, word] of placed.entries()) word.endSec = endOf(word, placed[at + 1]?.startSec, voice);
  return placed;
}

function startOf(word: SpokenWord, allVoice: Voice, before: CaptionWord | undefined): number {
  const { passage } = word;
  const voice = allVoice.between(passage.startSec - LATE_SEC, passage.endSec);
  const givenSec = Math.min(Math.max(word.startSec, passage.startSec), passage.endSec);
  // The word before it was moved over a pause, and this one was given in that pause as well.
  const isLeftBehind =
    before !== undefined &&
    givenSec < before.startSec &&
    !voice.some(({ startSec, endSec }) => givenSec > startSec - LATE_SEC && givenSec < endSec + LATE_SEC);
  const freeSec = before ? before.startSec + lengthOf(before) * (isLeftBehind ? 1 : 0.5) : 0;
  const sec = Math.max(givenSec, freeSec);
  const begin = voice.find(({ startSec }) => startSec >= Math.max(freeSec, sec - FIRST_LATE_SEC));
  if (begin && begin.startSec <= sec) return begin.startSec;
  const next = voice.find(({ startSec }) => startSec > sec);
  const last = voice.findLast(({ startSec }) => startSec <= sec);
  if (!last) return next?.startSec ?? sec;
  if (last.endSec > sec) {
    const leftSec = last.endSec - sec;
    if (isLeftBehind && next && leftSec < 0.75 * lengthOf(word)) return next.startSec;
    // No passage begins with the last moment of the voice before it.
    const isFirstOfPassage = before !== undefined && before.startSec < passage.startSec;
    return isFirstOfPassage && next && leftSec < MIN_WORD_SEC ? next.startSec : sec;
  }
  const isLate = last.endSec > passage.startSec && givenSec - last.endSec < LATE_SEC;
  // Within a sentence only a word that is given well before the next voice is one.
  const isLast = FULL_STOP.test(word.text) || (next && next.startSec - sec > LATE_SEC);
  if (next && !(isLate && isLast)) return next.startSec;
  return Math.max(last.endSec - lengthOf(word), freeSec);
}

/** The voice ends there, or the next word begins. */
function endOf(word: CaptionWord, nextSec: number | undefined, voice: Voice): number {
  const slowSec = word.startSec + SLOW_WORD_SEC + SLOW_LETTER_SEC * charsIn(word.text);
  const limitSec = Math.min(nextSec ?? Infinity, slowSec);
  let endSec = word.startSec;
  for (const run of voice.between(word.startSec, slowSec)) {
    // Until then the word is hardly over.
    const goesOnSec = Math.max(endSec + CLOSURE_SEC, word.startSec + 1.1 * lengthOf(word));
    const isSoftEnd = run.endSec <= endSec + SOFT_END_SEC;
    if ((run.startSec > goesOnSec && !isSoftEnd) || run.startSec >= limitSec) break;
    endSec = run.endSec;
  }
  return Math.max(Math.min(endSec, limitSec), word.startSec + MIN_WORD_SEC);
}

function lengthOf({ text }: CaptionWord): number {
  return WORD_SEC + LETTER_SEC * charsIn(text);
}
