/** Scripts without blanks between words. What Japanese writes in Hiragana mostly belongs to the word before it. */
const UNSPACED = /^[\p{sc=Han}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]/u;
/** What stays with the word after it, and what stays with the one before, also after a blank. */
const OPENING = /[\p{Ps}\p{Pi}]$/u;
const CLOSING = /^[\s\p{Pd}\p{Pe}\p{Pf}!?:;]/u;
/** Steps of the search for the narrowest lines. */
const BALANCE_STEPS = 8;

/** Answers how wide a line is. */
export type Measure = (text: string) => number;

interface LinePiece {
  readonly text: string;
  readonly startsLine: boolean;
}

/**
 * Breaks a line that is too wide between its words into as few as fit, all about as long as each other. Only a word
 * that is too wide by itself is broken, on lines of its own.
 */
export function breakLine(text: string, maxWidth: number, measure: Measure): string[] {
  if (measure(text) <= maxWidth) return [text];
  const pieces = wordsOf(text).flatMap((word): LinePiece[] => {
    if (measure(word.trimEnd()) <= maxWidth) return [{ text: word, startsLine: false }];
    return lettersOf(word).map((letter, at) => ({ text: letter, startsLine: at === 0 }));
  });
  const fewest = fill(pieces, maxWidth, measure);
  let best = fewest;
  let tooNarrow = maxWidth / 2;
  let wide = maxWidth;
  for (let step = 0; step < BALANCE_STEPS; step++) {
    const width = (tooNarrow + wide) / 2;
    const lines = fill(pieces, width, measure);
    if (lines.length > fewest.length) {
      tooNarrow = width;
    } else {
      wide = width;
      best = lines;
    }
  }
  return best;
}

function fill(pieces: readonly LinePiece[], width: number, measure: Measure): string[] {
  const lines: string[] = [];
  let line = '';
  for (const { text, startsLine } of pieces) {
    if (line !== '' && (startsLine || measure((line + text).trimEnd()) > width)) {
      lines.push(line.trimEnd());
      line = '';
    }
    line += text;
  }
  return [...lines, line.trimEnd()];
}

/** Each with the blanks and marks that stay with it. */
function wordsOf(text: string): string[] {
  const words: string[] = [];
  const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' });
  for (const { segment, isWordLike } of segmenter.segment(text)) {
    const last = words.at(-1);
    const mayBreak = last !== undefined && (/[\s-]$/.test(last) || (isWordLike && UNSPACED.test(segment)));
    const isOwn = last === undefined || (mayBreak && !CLOSING.test(segment) && !OPENING.test(last));
    if (isOwn) words.push(segment);
    else words[words.length - 1] = last + segment;
  }
  return words;
}

function lettersOf(word: string): string[] {
  return [...new Intl.Segmenter().segment(word)].map(({ segment }) => segment);
}
