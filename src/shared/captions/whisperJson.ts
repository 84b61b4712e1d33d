// What the speech recogniser writes: lines of words, each made of tokens with their times.

import { isRecord } from '../checks';
import type { TimeRange } from '../project/time';
import type { CaptionCue, CaptionWord } from '../types/captions';
import { WITHOUT_BLANKS } from './captionLayout';

const BLANK = /^\[(?:BLANK_AUDIO|BLANK)\]$/i;
/** Marks of times and languages among the words. */
const SPECIAL_TOKEN = /^\s*(?:\[_|<\|)/;
/** What the recogniser has heard ends here. Lines that are cut out of it have no such mark but the last one. */
const END_MARK = /^\s*\[_TT_/;

/** A caption line in source seconds. */
export interface SpokenLine extends CaptionCue {
  readonly words: readonly CaptionWord[];
  /** What was heard in one piece: the words lie somewhere within it. */
  readonly passage: TimeRange;
}

export interface Hearing {
  /** The code of the language, such as "de"; empty when the recogniser doesn't tell it. */
  readonly language: string;
  readonly lines: readonly SpokenLine[];
}

export function parseWhisper(json: string): Hearing {
  const document: unknown = JSON.parse(json);
  const { result, transcription } = isRecord(document) ? document : {};
  const language = isRecord(result) && typeof result.language === 'string' ? result.language : '';
  const lines: SpokenLine[] = [];
  let passage: { startSec: number; endSec: number } | null = null;
  for (const segment of recordsOf(transcription)) {
    const span = spanOf(segment);
    if (!span) continue;
    passage ??= { ...span };
    passage.endSec = Math.max(passage.endSec, span.endSec);
    const tokens = recordsOf(segment.tokens);
    const text = textOf(segment).replace(/\s+/g, ' ').trim();
    if (span.endSec > span.startSec && text !== '' && !BLANK.test(text)) {
      lines.push({ ...span, text, words: wordsOf(tokens), passage });
    }
    if (tokens.length === 0 || tokens.some((token) => END_MARK.test(textOf(token)))) passage = null;
  }
  return { language, lines };
}

/** A token that begins with a blank begins a word, as does each in scripts without blanks. */
function wordsOf(tokens: readonly Record<string, unknown>[]): CaptionWord[] {
  const words: CaptionWord[] = [];
  for (const token of tokens) {
    const text = textOf(token);
    const span = spanOf(token);
    if (!span || text === '' || SPECIAL_TOKEN.test(text)) continue;
    const { t_dtw: aligned } = token;
    const startSec = typeof aligned === 'number' && aligned >= 0 ? aligned / 100 : span.startSec;
    const endSec = Math.max(span.endSec, startSec);
    const open = words.at(-1);
    if (open && !/^\s/.test(text) && !WITHOUT_BLANKS.test(text)) {
      open.text += text;
      open.endSec = Math.max(open.endSec, endSec);
    } else {
      words.push({ startSec, endSec, text: text.trim() });
    }
  }
  return words.filter(({ text }) => text !== '');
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
