// Where a line may break, in any language.

/** Answers how wide a text is. */
export type Measure = (text: string) => number;

export interface LinePiece {
  /** With the blanks and marks that stay with it. */
  readonly text: string;
  readonly startsLine?: boolean;
}

/** Some scripts write their words without blanks between them. */
export const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
const LETTER = /[\p{L}\p{N}]/u;
/** No line ends with such a bracket, and none begins with such a mark or small kana. */
const OPENING = /[\p{Ps}\p{Pi}]$/u;
const CLOSING = /^[\s\p{Pd}\p{Pe}\p{Pf}!?:;！？：；ーぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ]/u;

/** The lines of one that was typed. What stands between blanks is never broken, however wide it is. */
export function wrapWords(line: string, maxWidth: number, measure: Measure): string[] {
  const pieces = line
    .split(/\s+/)
    .filter(Boolean)
    .map((word) => `${word} `)
    .flatMap((word) => (WITHOUT_BLANKS.test(word) ? wordPieces(word, maxWidth, measure) : [{ text: word }]));
  return fillLines(pieces, maxWidth, measure);
}

export function fillLines(pieces: readonly LinePiece[], maxWidth: number, measure: Measure): string[] {
  const lines: string[] = [];
  let line = '';
  for (const { text, startsLine } of pieces) {
    if (line !== '' && (startsLine || measure((line + text).trimEnd()) > maxWidth)) {
      lines.push(line.trimEnd());
      line = '';
    }
    line += text;
  }
  return line === '' ? lines : [...lines, line.trimEnd()];
}

/** Phrases, and the words of those that are too wide. */
export function wordPieces(text: string, maxWidth: number, measure: Measure): LinePiece[] {
  return partsOf(text, 'phrase')
    .flatMap((phrase) => (measure(phrase.trimEnd()) <= maxWidth ? phrase : partsOf(phrase, 'word')))
    .map((part) => ({ text: part }));
}

/**
 * Parts a text where a line may break. Phrases stand between blanks or hyphens; in scripts without blanks each is a word,
 * and in Japanese all up to the end of its Hiragana. Words and letters are told apart in those scripts only.
 */
export function partsOf(text: string, by: 'phrase' | 'word' | 'letter'): string[] {
  const parts: string[] = [];
  const isJapanese = /\p{sc=Hiragana}/u.test(text);
  const segmenter = new Intl.Segmenter(undefined, { granularity: by === 'letter' ? 'grapheme' : 'word' });
  for (const { segment } of segmenter.segment(text)) {
    const last = parts.at(-1) ?? '';
    const isWord =
      WITHOUT_BLANKS.test(last + segment) &&
      LETTER.test(last) &&
      (LETTER.test(segment) || OPENING.test(segment));
    const isPhrase = isJapanese
      ? /\p{Terminal_Punctuation}$/u.test(last) ||
        (/[\p{sc=Hiragana}\p{Pe}]$/u.test(last) && !/^\p{sc=Hiragana}/u.test(segment))
      : WITHOUT_BLANKS.test(last);
    const mayBreak = /[\s-]$/.test(last) || (isWord && (isPhrase || by !== 'phrase'));
    if (last === '' || (mayBreak && !CLOSING.test(segment) && !OPENING.test(last))) parts.push(segment);
    else parts[parts.length - 1] = last + segment;
  }
  return parts;
}
