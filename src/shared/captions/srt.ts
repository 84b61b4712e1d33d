import type { CaptionCue } from '../types/captions';

const TIME = String.raw`(?:(\d+):)?(\d{1,2}):(\d{1,2})[,.](\d{1,3})`;
const TIME_LINE = new RegExp(String.raw`^\s*${TIME}\s*-->\s*${TIME}`);

/** The caption lines of an SRT file, sorted by start. Forgives what hand-edited files get wrong. */
export function parseSrt(srt: string): CaptionCue[] {
  const cues: CaptionCue[] = [];
  /** The lines of text under the latest time line. */
  let words: string[] = [];
  let isCollecting = false;
  const finish = () => {
    const cue = cues.at(-1);
    if (cue) cue.text = words.join(' ');
    words = [];
  };

  for (const line of srt.replace(/^\uFEFF/, '').split(/\r\n|\r|\n/)) {
    const times = TIME_LINE.exec(line);
    if (times) {
      // Without an empty line before it, the next block's number looks like a last line of text.
      if (isCollecting && /^\d+$/.test(words.at(-1) ?? '')) words.pop();
      finish();
      cues.push({ startSec: secondsIn(times.slice(1, 5)), endSec: secondsIn(times.slice(5)), text: '' });
      isCollecting = true;
    } else if (isCollecting) {
      isCollecting = line.trim() !== '';
      if (isCollecting) words.push(line.trim());
    }
  }
  finish();
  return cues
    .filter(({ startSec, endSec, text }) => text !== '' && endSec > startSec)
    .sort((a, b) => a.startSec - b.startSec);
}

function secondsIn([hours = '0', minutes, seconds, fraction = '']: readonly (string | undefined)[]): number {
  const ms = Number(fraction.padEnd(3, '0'));
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds) + ms / 1000;
}
