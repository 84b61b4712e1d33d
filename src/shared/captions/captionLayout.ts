// Where the words of a caption stand on the canvas.

export const CAPTION_STYLE = {
  /** Shares of the canvas: of its width on each side, and of its height below the last line. */
  sideMargin: 0.05,
  bottomMargin: 0.08,
  /** The font's size as a share of the canvas's height. */
  fontShare: 0.034,
  /** In font sizes, as is the padding. */
  lineHeight: 1.45,
  padX: 0.4,
  padY: 0.1,
  boxColor: 'rgba(0, 0, 0, 0.72)',
  textColor: '#ffffff',
  fontWeight: 600,
} as const;

const MIN_FONT_PX = 11;
/** In font sizes: the height that letters take, and how far below its top they stand. */
const TEXT_HEIGHT = 1.15;
const BASELINE = 0.9;

/** All places are canvas pixels. */
export interface CaptionLayout {
  fontPx: number;
  /** From top to bottom. */
  lines: CaptionLine[];
}

export interface CaptionLine {
  text: string;
  boxX: number;
  boxY: number;
  boxW: number;
  boxH: number;
  textX: number;
  baselineY: number;
}

/** A word is never broken, however wide it is. */
export function wrapWords(text: string, maxWidth: number, measure: (text: string) => number): string[] {
  return text.split(/\r?\n/).flatMap((paragraph) => {
    const lines: string[] = [];
    for (const { word, gap } of paragraph.split(/\s+/).filter(Boolean).flatMap(wordsIn)) {
      const longer = lines.length > 0 ? lines.at(-1) + gap + word : word;
      if (lines.length > 0 && measure(longer) <= maxWidth) lines[lines.length - 1] = longer;
      else lines.push(word);
    }
    return lines;
  });
}

/** Some scripts write their words without blanks between them. */
export const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

/** `gap` is what stands before the word in a line. */
function wordsIn(text: string): { word: string; gap: string }[] {
  if (!WITHOUT_BLANKS.test(text)) return [{ word: text, gap: ' ' }];
  const words: string[] = [];
  for (const { segment, isWordLike } of new Intl.Segmenter(undefined, { granularity: 'word' }).segment(
    text,
  )) {
    if (isWordLike || words.length === 0) words.push(segment);
    else words[words.length - 1] += segment;
  }
  return words.map((word, index) => ({ word, gap: index === 0 ? ' ' : '' }));
}

export function layoutCaption(
  text: string,
  width: number,
  height: number,
  measure: (text: string, fontPx: number) => number,
): CaptionLayout {
  const { sideMargin, bottomMargin, fontShare, lineHeight } = CAPTION_STYLE;
  const fontPx = Math.max(MIN_FONT_PX, Math.round(height * fontShare));
  const padX = CAPTION_STYLE.padX * fontPx;
  const padY = CAPTION_STYLE.padY * fontPx;
  const boxH = fontPx * TEXT_HEIGHT + 2 * padY;
  const widthOf = (line: string) => measure(line, fontPx);
  const texts = wrapWords(text, width * (1 - 2 * sideMargin) - 2 * padX, widthOf);
  const lastY = height * (1 - bottomMargin) - boxH;
  const lines = texts.map((line, index) => {
    const boxW = widthOf(line) + 2 * padX;
    const boxX = (width - boxW) / 2;
    const boxY = lastY - (texts.length - 1 - index) * lineHeight * fontPx;
    return {
      text: line,
      boxX,
      boxY,
      boxW,
      boxH,
      textX: boxX + padX,
      baselineY: boxY + padY + BASELINE * fontPx,
    };
  });
  return { fontPx, lines };
}
