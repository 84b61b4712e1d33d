import { WITHOUT_BLANKS } from '../lineBreaks';
import type { CaptionCue } from '../types/captions';
import { stripFillers } from './fillerWords';
import type { SpokenWord } from './whisperJson';

export const MAX_LINE_CHARS = 42;
/** A line stays this long after its last word. */
const TAIL_SEC = 0.12;
const PAUSE_SEC = 0.5;
/** No line stands through a pause as long as this. */
const LONG_PAUSE_SEC = 1;
/** Quotation marks and brackets may close after a sentence or a part of it. */
export const FULL_STOP = /\p{Sentence_Terminal}[\p{Quotation_Mark}\p{Pe}]*$/u;
const COMMA = /\p{Terminal_Punctuation}[\p{Quotation_Mark}\p{Pe}]*$/u;
/** As in "Mr. Smith" or "5 p.m. on Friday". */
const ABBREVIATED = /^\p{Lu}[\p{L}.]{0,2}\. |[^.]\. \p{Ll}/u;
const SYLLABLE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u;

/** What it costs to end a line after a word, and to go on in it. Each line costs 1, and up to half as much again when full. */
interface Costs {
  readonly end: number;
  readonly goOn: number;
}

/** The words in lines as they are shown, with or without the fillers among them. */
export function spokenCaptions(heard: readonly SpokenWord[], hasFillers: boolean): CaptionCue[] {
  const lines = cheapestLines(hasFillers ? stripFillers(heard) : heard);
  return lines.map((words, at) => {
    const [first, last] = [words[0] as SpokenWord, words.at(-1) as SpokenWord];
    const nextSec = lines[at + 1]?.[0]?.startSec ?? Infinity;
    return {
      startSec: first.startSec,
      endSec: Math.max(last.endSec, Math.min(last.endSec + TAIL_SEC, nextSec)),
      text: words
        .map(({ text, gap }) => gap + text)
        .join('')
        .trim(),
    };
  });
}

function cheapestLines(words: readonly SpokenWord[]): SpokenWord[][] {
  const costs = words.map((word, at) => costsAfter(word, words[at + 1]));
  /** The cheapest lines for the first word, the first two and so on: what they cost, and where the last line begins. */
  const ways = [{ cost: 0, from: 0 }];
  for (const [last, { end }] of costs.entries()) {
    let best = { cost: Infinity, from: last };
    let lineCost = 1 + end;
    let chars = 0;
    for (let from = last; from >= 0; from -= 1) {
      const { text, gap } = words[from] as SpokenWord;
      chars += charsIn(text);
      if (from < last) lineCost += (costs[from] as Costs).goOn;
      if (from < last && (chars > MAX_LINE_CHARS || lineCost === Infinity)) break;
      const cost = (ways[from]?.cost ?? 0) + lineCost + (chars / MAX_LINE_CHARS) ** 2 / 2;
      if (cost < best.cost) best = { cost, from };
      chars += gap.length;
    }
    ways.push(best);
  }
  const lines: SpokenWord[][] = [];
  for (let end = words.length; end > 0; end = ways[end]?.from ?? 0) {
    lines.push(words.slice(ways[end]?.from, end));
  }
  return lines.reverse();
}

function costsAfter({ text, endSec }: SpokenWord, next: SpokenWord | undefined): Costs {
  const pauseSec = next ? next.startSec - endSec : Infinity;
  if (pauseSec >= LONG_PAUSE_SEC) return { end: 0, goOn: Infinity };
  // Where no blanks part words, one parts sentences.
  const isParted = next?.gap === ' ' && WITHOUT_BLANKS.test(text) && WITHOUT_BLANKS.test(next.text);
  const isAbbreviated = ABBREVIATED.test(`${text} ${next?.text}`);
  const stop = isParted || (FULL_STOP.test(text) && !isAbbreviated) ? 0.9 : 0;
  // A single short word joins the others over a pause.
  const pause = pauseSec >= PAUSE_SEC ? 0.8 : 0;
  if (stop + pause > 0) return { end: 0, goOn: stop + pause };
  return { end: COMMA.test(text) && !isAbbreviated ? 0.3 : 0.6, goOn: 0 };
}

/** Letters that stand for a syllable or more are wider and take longer to say. */
export function charsIn(text: string): number {
  return [...text].reduce((sum, letter) => sum + (SYLLABLE.test(letter) ? 3 : 1), 0);
}
