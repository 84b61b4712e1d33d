// What the speech recogniser writes: lines of text, each made of tokens with their times.

import { isRecord } from '../checks';
import { partsOf, WITHOUT_BLANKS } from '../lineBreaks';
import type { TimeRange } from '../project/time';
import type { CaptionWord } from '../types/captions';

const BLANK = /^\s*\[(?:BLANK_AUDIO|BLANK)\]\s*$/i;
/** Marks of times and languages among the words. */
const SPECIAL_TOKEN = /^\s*(?:\[_|<\|)/;
/** What the recogniser has heard ends here. Lines that are cut out of it have no such mark but the last one. */
const END_MARK = /^\s*\[_TT_/;

export interface SpokenWord extends CaptionWord {
  /** What stands before it in a line. */
  readonly gap: string;
  /** What was heard in one piece: the word lies somewhere within it. */
  readonly passage: TimeRange;
}

export interface Hearing {
  /** The code of the language, such as "de"; empty when the recogniser doesn't tell it. */
  readonly language: string;
  readonly words: readonly SpokenWord[];
}

export function parseWhisper(json: string): Hearing {
  const document: unknown = JSON.parse(json);
  const { result, transcription } = isRecord(document) ? document : {};
  const language = isRecord(result) && typeof result.language === 'string' ? result.language : '';
  const words: SpokenWord[] = [];
  let passage: { startSec: number; endSec: number } | null = null;
  for (const segment of recordsOf(transcription)) {
    const span = spanOf(segment);
    if (!span) continue;
    passage ??= { ...span };
    passage.endSec = Math.max(passage.endSec, span.endSec);
    const tokens = recordsOf(segment.tokens);
    const text = textOf(segment);
    const said = BLANK.test(text) ? [] : wordsOf(text, tokens, passage);
    // Several words at one moment were not heard there: the recogniser has lost its place.
    const hasTime = span.endSec > span.startSec || said.length === 1;
    if (hasTime || said.some(({ startSec }) => startSec !== said[0]?.startSec)) words.push(...said);
    if (tokens.length === 0 || tokens.some((token) => END_MARK.test(textOf(token)))) passage = null;
  }
  return { language, words: withMarks(words) };
}

/** French has a blank before some marks. They have no moment of their own. */
function withMarks(words: readonly SpokenWord[]): SpokenWord[] {
  const marked: SpokenWord[] = [];
  for (const word of words) {
    const last = marked.at(-1);
    if (last && /^[!?:;»]+$/.test(word.text)) last.text += word.gap + word.text;
    else marked.push(word);
  }
  return marked;
}

/** Tokens are pieces of words, and with some recognisers pieces of letters: only their times are of use. */
function wordsOf(text: string, tokens: readonly Record<string, unknown>[], passage: TimeRange): SpokenWord[] {
  const letterTimes = tokens.flatMap((token) => {
    const span = spanOf(token);
    if (!span || SPECIAL_TOKEN.test(textOf(token))) return [];
    const { t_dtw: aligned } = token;
    const startSec = typeof aligned === 'number' && aligned >= 0 ? aligned / 100 : span.startSec;
    const time = { startSec, endSec: Math.max(span.endSec, startSec) };
    return Array<TimeRange>(lettersIn(textOf(token))).fill(time);
  });
  const timeOf = (letter: number) =>
    letterTimes[Math.floor((letter * letterTimes.length) / lettersIn(text))] ?? passage;
  let letter = 0;
  return text
    .split(/\s+/)
    .filter(Boolean)
    .flatMap((piece, at) => {
      const goesOn = at === 0 && WITHOUT_BLANKS.test(piece) && !/^\s/.test(text);
      const words = WITHOUT_BLANKS.test(piece) ? partsOf(piece, 'phrase') : [piece];
      return words.map((word, index) => {
        const { startSec } = timeOf(letter);
        letter += word.length;
        const gap = index > 0 || goesOn ? '' : ' ';
        return { startSec, endSec: timeOf(letter - 1).endSec, text: word, gap, passage };
      });
    });
}

function lettersIn(text: string): number {
  return text.replace(/\s/g, '').length;
}

function recordsOf(list: unknown): Record<string, unknown>[] {
  return Array.isArray(list) ? list.filter(isRecord) : [];
}

function textOf({ text }: Record<string, unknown>): string {
  return typeof text === 'string' ? text : '';
}

function spanOf({ offsets }: Record<string, unknown>): TimeRange | null {
  if (!isRecord(offsets)) return null;
  const { from, to } = offsets;
  return typeof from === 'number' && typeof to === 'number'
    ? { startSec: from / 1000, endSec: to / 1000 }
    : null;
}
