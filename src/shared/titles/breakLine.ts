import { fillLines, type LinePiece, type Measure, partsOf, wordPieces } from '../lineBreaks';

/** Steps of the search for the narrowest lines. */
const BALANCE_STEPS = 8;

/**
 * Breaks a line that is too wide between its words into as few as fit, all about as long as each other. Only a word
 * that is too wide by itself is broken, on lines of its own.
 */
export function breakLine(text: string, maxWidth: number, measure: Measure): string[] {
  if (measure(text) <= maxWidth) return [text];
  const fits = (part: string) => measure(part.trimEnd()) <= maxWidth;
  const pieces = wordPieces(text, maxWidth, measure).flatMap((word): LinePiece[] => {
    if (fits(word.text)) return [word];
    return lettersOf(word.text, fits).map((letter, at) => ({ text: letter, startsLine: at === 0 }));
  });
  const fewest = fillLines(pieces, maxWidth, measure);
  let best = fewest;
  let tooNarrow = maxWidth / 2;
  let wide = maxWidth;
  for (let step = 0; step < BALANCE_STEPS; step++) {
    const width = (tooNarrow + wide) / 2;
    const lines = fillLines(pieces, width, measure);
    if (lines.length > fewest.length) {
      tooNarrow = width;
    } else {
      wide = width;
      best = lines;
    }
  }
  return best;
}

/** The letters of a word, with the marks that stay with them unless one is too wide by that. */
function lettersOf(word: string, fits: (part: string) => boolean): string[] {
  const letters = partsOf(word, 'letter');
  return letters.every(fits)
    ? letters
    : [...new Intl.Segmenter().segment(word)].map(({ segment }) => segment);
}
