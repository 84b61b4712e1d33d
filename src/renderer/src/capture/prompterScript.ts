import { captionsToPlainText } from '#shared/captions/plainText';
import { parseSrt } from '#shared/captions/srt';
import { WITHOUT_BLANKS } from '#shared/lineBreaks';
import { fileNameOf } from '#shared/paths';
import { ports } from '../state/ports';
import type { ProjectStore } from '../state/projectStore';
import { prompterPath } from './recordSettings';

export interface PrompterScript {
  /** Never empty. */
  readonly text: string;
  /** Where it comes from, for the status line. */
  readonly from: string;
}

/** Of a caption file only the words are read. */
export function scriptFromFile(path: string, text: string): string {
  return (/\.srt$/i.test(path) ? captionsToPlainText(parseSrt(text)) : text).trim();
}

export function captionScript(store: ProjectStore): string {
  return captionsToPlainText(store.captions()).trim();
}

/** The script for a take, or why there is none. A file is read anew for every take. */
export async function prompterWords(store: ProjectStore): Promise<PrompterScript | string> {
  const path = prompterPath();
  if (path === null) {
    const text = captionScript(store);
    if (text) return { text, from: 'the captions' };
    return 'the teleprompter has no words: pick a text file, or make captions for the edit first.';
  }
  const name = fileNameOf(path);
  const read = await ports.main.prompterReadText(path).catch(() => null);
  if (read === null) {
    return `the teleprompter file ${name} can no longer be read. Pick it again, or clear it to use the captions.`;
  }
  const text = scriptFromFile(path, read);
  return text ? { text, from: name } : `the teleprompter file ${name} has no words.`;
}

/** Blank lines part paragraphs; the lines of one run on. */
export function paragraphsOf(text: string): string[] {
  return text
    .split(/\r?\n\s*\n/)
    .map((piece) => piece.replace(/\s*\n\s*/g, ' ').trim())
    .filter(Boolean);
}

/** Words stand between blanks, except in languages that put none there. */
export function countWords(text: string): number {
  const words = new Intl.Segmenter(undefined, { granularity: 'word' });
  let count = 0;
  // In one go a long script would take minutes.
  for (const [piece] of text.matchAll(/\S{1,1000}/g)) {
    count += WITHOUT_BLANKS.test(piece)
      ? [...words.segment(piece)].filter(({ isWordLike }) => isWordLike).length
      : 1;
  }
  return count;
}
