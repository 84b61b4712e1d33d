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
export function stripFillers<T extends { readonly text: string }>(words: readonly T[]): T[] {
  const kept: T[] = [];
  let needsCapital = false;
  for (const word of words) {
    const last = kept.at(-1);
    if (!isFillerWord(word.text)) {
      kept.push(needsCapital ? { ...word, text: capitalised(word.text) } : word);
      needsCapital = false;
      continue;
    }
    const startsSentence = last === undefined || /[.?!]$/.test(last.text);
    if (startsSentence && /^[A-Z]/.test(word.text)) needsCapital = true;
    const [end] = SENTENCE_END.exec(word.text) ?? [];
    if (end === undefined) continue;
    if (!startsSentence) kept[kept.length - 1] = { ...last, text: last.text.replace(/,$/, '') + end };
    needsCapital = true;
  }
  return kept;
}

/** Without the punctuation around it. */
function bareWord(word: string): string {
  return word.replace(PUNCTUATION_BEFORE, '').replace(PUNCTUATION_AFTER, '');
}

function capitalised(word: string): string {
  const [first = '', ...rest] = word;
  return first.toUpperCase() + rest.join('');
}
