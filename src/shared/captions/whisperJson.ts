// What the speech recogniser writes: lines of words, each made of tokens with their times.

import { isRecord } from '../checks';
import type { CaptionCue, CaptionWord } from '../types/captions';

const MIN_WORD_SEC = 0.04;
const BLANK = /^\[(?:BLANK_AUDIO|BLANK)\]$/i;
/** Marks of times and languages among the words. */
const SPECIAL_TOKEN = /^\s*(?:\[_|<\|)/;

/** Caption lines in source seconds. */
export function parseWhisperJson(json: string): CaptionCue[] {
  return segmentsOf(json).flatMap((segment) => {
    const text = textOf(segment).replace(/\s+/g, ' ').trim();
    const span = spanOf(segment);
    if (!span || span.endSec <= span.startSec || text === '' || BLANK.test(text)) return [];
    return [{ ...span, text }];
  });
}

/** Single words in source seconds, sorted by start, none reaching into the next. */
export function parseWhisperWords(json: string): CaptionWord[] {
  const words = segmentsOf(json)
    .flatMap(({ tokens }) => wordsOf(recordsOf(tokens)))
    .filter(({ text }) => text !== '')
    .sort((a, b) => a.startSec - b.startSec);
  for (const [at, word] of words.entries()) {
    const endSec = Math.min(word.endSec, words[at + 1]?.startSec ?? Infinity);
    word.endSec = Math.max(endSec, word.startSec + MIN_WORD_SEC);
  }
  return words;
}

/** The filler words are English: in other languages they mean something. */
export function mayHoldFillers(json: string): boolean {
  const { result } = documentOf(json);
  const language = isRecord(result) ? result.language : undefined;
  return typeof language !== 'string' || language === '' || language === 'en';
}

/** A token that begins with a blank begins a word. */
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
    if (open && !/^\s/.test(text)) {
      open.text += text;
      open.endSec = Math.max(open.endSec, endSec);
    } else {
      words.push({ startSec, endSec, text: text.trim() });
    }
  }
  return words;
}

function documentOf(json: string): Record<string, unknown> {
  const document: unknown = JSON.parse(json);
  return isRecord(document) ? document : {};
}

function segmentsOf(json: string): Record<string, unknown>[] {
  return recordsOf(documentOf(json).transcription);
}

function recordsOf(list: unknown): Record<string, unknown>[] {
  return Array.isArray(list) ? list.filter(isRecord) : [];
}

function textOf({ text }: Record<string, unknown>): string {
  return typeof text === 'string' ? text : '';
}

function spanOf({ offsets }: Record<string, unknown>): { startSec: number; endSec: number } | null {
  if (!isRecord(offsets)) return null;
  const { from, to } = offsets;
  return typeof from === 'number' && typeof to === 'number'
    ? { startSec: from / 1000, endSec: to / 1000 }
    : null;
}
