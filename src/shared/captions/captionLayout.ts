// Where the words of a caption stand on the canvas.

import { wrapWords } from '../lineBreaks';
import { type Direction, directionOf } from '../readingDirection';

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
  direction: Direction;
  boxX: number;
  boxY: number;
  boxW: number;
  boxH: number;
  textX: number;
  baselineY: number;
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
  const maxWidth = width * (1 - 2 * sideMargin) - 2 * padX;
  const texts = text.split(/\r?\n/).flatMap((typed) => {
    const direction = directionOf(typed);
    return wrapWords(typed, maxWidth, widthOf).map((line) => ({ line, direction }));
  });
  const lastY = height * (1 - bottomMargin) - boxH;
  const lines = texts.map(({ line, direction }, index) => {
    const boxW = widthOf(line) + 2 * padX;
    const boxX = (width - boxW) / 2;
    const boxY = lastY - (texts.length - 1 - index) * lineHeight * fontPx;
    return {
      text: line,
      direction,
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
