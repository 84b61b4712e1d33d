import { type CaptionCue, PARAGRAPH_PAUSE_SEC } from '../types/captions';
import { withoutMarkup } from './markup';
import { FULL_STOP } from './spokenCaptions';

/** Quotation marks and brackets may close after a sentence's end. Chinese and Japanese have no blank there. */
const AFTER_SENTENCE =
  /(?<=\p{Sentence_Terminal}["'\p{Pe}\p{Pf}]*)\s+|(?<=[。！？｡])(?![。！？｡"'\p{Pe}\p{Pf}])/u;
/** An ellipsis carries the sentence on. */
const TRAILS_OFF = /\.\.\.$/;

/** Captions as prose for reading: a sentence a line, and an empty line where the speaker paused. */
export function captionsToPlainText(cues: readonly CaptionCue[], pauseSec = PARAGRAPH_PAUSE_SEC): string {
  const paragraphs: string[][] = [];
  let sentence: string[] = [];
  let lastEndSec: number | null = null;
  const endSentence = () => {
    if (sentence.length > 0) paragraphs.at(-1)?.push(sentence.join(' '));
    sentence = [];
  };
  for (const cue of cues.toSorted((a, b) => a.startSec - b.startSec)) {
    const text = withoutMarkup(cue.text).replace(/\s+/g, ' ').trim();
    if (text === '') continue;
    if (lastEndSec === null || cue.startSec - lastEndSec >= pauseSec) {
      endSentence();
      paragraphs.push([]);
    }
    lastEndSec = cue.endSec;
    for (const piece of text.split(AFTER_SENTENCE)) {
      sentence.push(piece);
      if (FULL_STOP.test(piece) && !TRAILS_OFF.test(piece)) endSentence();
    }
  }
  endSentence();
  const text = paragraphs.map((sentences) => sentences.join('\n')).join('\n\n');
  return text && `${text}\n`;
}
