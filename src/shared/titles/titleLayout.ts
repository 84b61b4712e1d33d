// Where the words of a title stand in its picture, and how large that is.

import type { Measure } from '../lineBreaks';
import { type Direction, directionOf } from '../readingDirection';
import type { TitleDoc } from '../types/title';
import { breakLine } from './breakLine';
import { titleMargins } from './titleMotion';

/** In font sizes. */
const TITLE_LINE_HEIGHT = 1.2;
/** Between the lines of a text that crawls as one. */
const CRAWL_GAP = ' '.repeat(5);

const MAX_NAME_LENGTH = 28;

export interface TitleLayout {
  /** Pixels of the picture. */
  width: number;
  height: number;
  lineHeight: number;
  lines: TitleLine[];
  /** The dark band behind the words. */
  box: { x: number; y: number; w: number; h: number } | null;
  /** The card's colour fills the picture. That of a moving card stands still behind it. */
  paintBackground: boolean;
}

export interface TitleLine {
  text: string;
  direction: Direction;
  /** The top left of the line. */
  x: number;
  y: number;
}

/** What the media bin calls it. */
export function titleName({ text, background }: TitleDoc): string {
  const firstLine = text
    .split('\n')
    .map((line) => line.trim())
    .find(Boolean);
  const letters = [...(firstLine ?? 'Title')];
  const words =
    letters.length > MAX_NAME_LENGTH
      ? `${letters.slice(0, MAX_NAME_LENGTH - 1).join('')}...`
      : letters.join('');
  return `${background === null ? 'Title' : 'Card'}: ${words}`;
}

function titleLines({ text, motion }: TitleDoc): string[] {
  const lines = text.split('\n');
  if (motion !== 'crawl') return lines;
  const words = lines.map((line) => line.trim()).filter(Boolean);
  return [words.join(CRAWL_GAP) || ' '];
}

export function layoutTitle(doc: TitleDoc, canvasW: number, canvasH: number, measure: Measure): TitleLayout {
  const { size, align, motion, background } = doc;
  const margins = titleMargins(canvasW, canvasH);
  const isCrawl = motion === 'crawl';
  const texts = titleLines(doc).flatMap((typed) => {
    const direction = directionOf(typed);
    const broken = isCrawl ? [typed] : breakLine(typed, canvasW - 2 * margins.x, measure);
    return broken.map((text) => ({ text, direction }));
  });
  const widths = texts.map(({ text }) => measure(text));
  const lineHeight = size * TITLE_LINE_HEIGHT;
  const blockHeight = texts.length * lineHeight;
  const padding = Math.round(0.5 * size);
  const { width, height, top } =
    motion === 'still'
      ? { width: canvasW, height: canvasH, top: stillTop(doc, canvasH, blockHeight, margins.y) }
      : {
          width: isCrawl ? Math.ceil((widths[0] ?? 0) + 2 * padding) : canvasW,
          height: Math.ceil(blockHeight + 2 * padding),
          top: padding,
        };

  const lineX = (lineWidth: number) => {
    if (isCrawl) return padding;
    if (align === 'left') return margins.x;
    return align === 'right' ? width - margins.x - lineWidth : (width - lineWidth) / 2;
  };
  const lines = texts.map((line, at) => ({ ...line, x: lineX(widths[at] ?? 0), y: top + at * lineHeight }));
  return {
    width,
    height,
    lineHeight,
    lines,
    box: doc.box
      ? bandBehind(lines, widths, { width, height }, top, blockHeight, Math.round(0.3 * size))
      : null,
    paintBackground: motion === 'still' && background !== null,
  };
}

function stillTop({ place }: TitleDoc, canvasH: number, blockHeight: number, margin: number): number {
  if (place === 'top') return margin;
  return place === 'middle' ? (canvasH - blockHeight) / 2 : canvasH - margin - blockHeight;
}

/** How far the line next to the canvas's top or bottom stands from the canvas's centre; 0 for words in the middle. */
export function outerLineOffset({ place, size }: TitleDoc, canvasW: number, canvasH: number): number {
  if (place === 'middle') return 0;
  return Math.max(0, canvasH / 2 - titleMargins(canvasW, canvasH).y - (size * TITLE_LINE_HEIGHT) / 2);
}

/** Null when no line has any width. */
function bandBehind(
  lines: readonly TitleLine[],
  widths: readonly number[],
  picture: { width: number; height: number },
  top: number,
  blockHeight: number,
  padding: number,
): TitleLayout['box'] {
  const spans = lines.flatMap(({ x }, at) => (widths[at] ? [{ from: x, to: x + widths[at] }] : []));
  const from = Math.min(...spans.map((span) => span.from));
  const to = Math.max(...spans.map((span) => span.to));
  if (to <= from) return null;
  return {
    x: Math.max(0, from - padding),
    y: Math.max(0, top - 0.6 * padding),
    w: Math.min(picture.width, to - from + 2 * padding),
    h: Math.min(picture.height, blockHeight + 1.2 * padding),
  };
}
