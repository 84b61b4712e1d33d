// Filler words such as "um": which they are, and captions without them.

import type { CaptionWord, FillerMark } from '../types/captions';

/** Each letter may be drawn out, as in "uhhh". */
const FILLER = /^(?:u+h+m*|u+m+|e+r+m*|a+h+|h*m+|m+h+m+)$/i;
const ABBREVIATION = /^[A-Z]{2,}$/;
const INITIAL = /^[A-Z]\.(?!\.)/;
const PUNCTUATION_BEFORE = /^[^\p{L}\p{M}\p{N}']+/u;
const PUNCTUATION_AFTER = /[^\p{L}\p{M}\p{N}']+$/u;
/** An ellipsis ends no sentence. */
const SENTENCE_END = /(?:[?!]|(?<!\.)\.)$/;

export function isFillerWord(word: string): boolean {
  const bare = bareWord(word);
  return FILLER.test(bare) && !ABBREVIATION.test(bare) && !INITIAL.test(word.replace(PUNCTUATION_BEFORE, ''));
}

export function heardFillers(words: readonly CaptionWord[]): FillerMark[] {
  return words
    .filter(({ text }) => isFillerWord(text))
    .map(({ startSec, endSec, text }) => ({ startSec, endSec, kind: 'heard', text: bareWord(text) }));
}

/** Sentences stay whole: they keep their end, and begin with a capital letter. */
export function stripFillers(text: string): string {
  const kept: string[] = [];
  let needsCapital = false;
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const last = kept.at(-1);
    if (!isFillerWord(word)) {
      kept.push(needsCapital ? capitalised(word) : word);
      needsCapital = false;
      continue;
    }
    const startsSentence = last === undefined || /[.?!]$/.test(last);
    if (startsSentence && /^[A-Z]/.test(word)) needsCapital = true;
    const [end] = SENTENCE_END.exec(word) ?? [];
    if (end === undefined) continue;
    if (!startsSentence) kept[kept.length - 1] = last.replace(/,$/, '') + end;
    needsCapital = true;
  }
  return kept.join(' ');
}

/** Without the punctuation around it. */
export function bareWord(word: string): string {
  return word.replace(PUNCTUATION_BEFORE, '').replace(PUNCTUATION_AFTER, '');
}

function capitalised(word: string): string {
  const [first = '', ...rest] = word;
  return first.toUpperCase() + rest.join('');
}
