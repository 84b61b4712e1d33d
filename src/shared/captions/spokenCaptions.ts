import type { CaptionCue, CaptionWord } from '../types/captions';
import { bareWord, isFillerWord, stripFillers } from './fillerWords';
import type { SpokenLine } from './whisperJson';

/** A line stays this long after its last word. */
const TAIL_SEC = 0.12;
/** No line stands through a pause as long as this. */
const PAUSE_SEC = 1;

/** The lines as they are shown: from their first word to their last, with or without the fillers among them. */
export function spokenCaptions(lines: readonly SpokenLine[], hasFillers: boolean): CaptionCue[] {
  const cues = lines.flatMap((line) =>
    hasFillers
      ? cutAtPauses({
          ...line,
          text: stripFillers(line.text),
          words: line.words.filter(({ text }) => !isFillerWord(text)),
        })
      : cutAtPauses(line),
  );
  return cues.map((cue, at) => {
    const nextSec = cues[at + 1]?.startSec ?? Infinity;
    return { ...cue, endSec: Math.max(cue.endSec, Math.min(cue.endSec + TAIL_SEC, nextSec)) };
  });
}

function cutAtPauses({ text, words, startSec, endSec }: SpokenLine): CaptionCue[] {
  if (text === '') return [];
  const [first, last] = [words[0], words.at(-1)];
  if (!first || !last) return [{ startSec, endSec, text }];
  const cues: CaptionCue[] = [{ startSec: first.startSec, endSec: last.endSec, text }];
  let place = 0;
  for (const [at, word] of words.entries()) {
    const cue = cues.at(-1) as CaptionCue;
    const before = words[at - 1];
    const found = placeOf(word, text, place);
    if (found < 0) break;
    if (before && word.startSec - before.endSec >= PAUSE_SEC) {
      const rest = text.length - found;
      cues.push({ startSec: word.startSec, endSec: cue.endSec, text: text.slice(found) });
      cue.endSec = before.endSec;
      cue.text = cue.text.slice(0, cue.text.length - rest).trim();
    }
    place = found + 1;
  }
  return cues;
}

/** Where a word begins in the line, with the signs before it. Without fillers it may have another capital or comma. */
function placeOf(word: CaptionWord, text: string, from: number): number {
  const found = text.toLowerCase().indexOf(bareWord(word.text).toLowerCase(), from);
  return found < 0 ? found : Math.max(from, text.lastIndexOf(' ', found) + 1);
}
