import { describe, expect, test } from 'vitest';
import { ensureSrtSuffix, ensureTxtSuffix, srtNameFor } from '#shared/captions/fileNames';
import { heardFillers, isFillerWord, stripFillerCues, stripFillers } from '#shared/captions/fillerWords';
import { withoutMarkup } from '#shared/captions/markup';
import { captionsToPlainText } from '#shared/captions/plainText';
import { captionAt, captionsInTurn } from '#shared/captions/timelineCaptions';
import {
  frameLevelsDb,
  gapFillers,
  marksOnVoice,
  mergeFillers,
  voiceThresholdDb,
} from '#shared/captions/voiceGaps';
import { mayHoldFillers, parseWhisperJson, parseWhisperWords } from '#shared/captions/whisperJson';
import type { CaptionCue } from '#shared/types/captions';

const cue = (startSec: number, endSec: number, text: string): CaptionCue => ({ startSec, endSec, text });

test('only whole filler sounds are filler words', () => {
  const fillers = 'uh Um, uhh... ummm Er. erm Ah, hmm Mm, mhm uhm'.split(' ');
  const words = "under um-brella are hum a I Huh? mom 50mm 100m $5M 3M ER UM, M. ähm I'm".split(' ');
  expect(fillers.filter((word) => !isFillerWord(word))).toEqual([]);
  expect(words.filter(isFillerWord)).toEqual([]);
});

test.each([
  ['So, uh, we begin', 'So, we begin'],
  ['Um, right.', 'Right.'],
  ['we uh went to the um shop', 'we went to the shop'],
  ['and that was it, uh.', 'and that was it.'],
  ['It works. Uh, then we', 'It works. Then we'],
  ['well uh? sure', 'well? Sure'],
  ['I made $5M um... yes', 'I made $5M yes'],
])('"%s" is shown as "%s"', (heard, shown) => expect(stripFillers(heard)).toBe(shown));

test('a line of nothing but fillers goes', () => {
  expect(stripFillerCues([cue(0, 1, 'Um, uh...'), cue(1, 2, 'Yes')])).toEqual([cue(1, 2, 'Yes')]);
});

const token = (text: string, from: number, to: number, t_dtw = -1) => ({
  text,
  offsets: { from, to },
  t_dtw,
});

test('the words of the recogniser are put together from its tokens', () => {
  const json = JSON.stringify({
    result: { language: 'en' },
    transcription: [
      {
        text: '  So,  uh ',
        offsets: { from: 0, to: 1500 },
        tokens: [
          token('[_BEG_]', 0, 0),
          token(' So', 0, 300, 10),
          token(',', 300, 350),
          token(' u', 400, 600),
          token('h', 600, 900),
          { text: ' lost' },
          token('[_TT_75]', 1500, 1500),
        ],
      },
      { text: 'now', offsets: { from: 800, to: 810 }, tokens: [token('now', 800, 810)] },
      { text: ' [BLANK_AUDIO]', offsets: { from: 2000, to: 3000 } },
      { text: ' [MUSIC]', offsets: { from: 3000, to: 4000 } },
      { text: ' nothing', offsets: { from: 4000, to: 4000 } },
    ],
  });
  expect(parseWhisperJson(json)).toEqual([
    cue(0, 1.5, 'So, uh'),
    cue(0.8, 0.81, 'now'),
    cue(3, 4, '[MUSIC]'),
  ]);
  const words = parseWhisperWords(json);
  expect(words).toEqual([
    cue(0.1, 0.35, 'So,'),
    cue(0.4, 0.8, 'uh'),
    { ...cue(0.8, 0, 'now'), endSec: expect.closeTo(0.84) },
  ]);
  expect(heardFillers(words)).toEqual([{ startSec: 0.4, endSec: 0.8, kind: 'heard', text: 'uh' }]);
  expect(mayHoldFillers(json)).toBe(true);
  expect(mayHoldFillers('{"result":{"language":"de"}}')).toBe(false);
});

/** Ten seconds in frames of a hundredth, loud between these times. */
function levelsWith(...voiced: readonly (readonly [number, number])[]): Float32Array {
  return Float32Array.from({ length: 1000 }, (_, frame) =>
    voiced.some(([from, to]) => frame >= Math.round(from * 100) && frame < Math.round(to * 100)) ? -20 : -80,
  );
}

describe('voice without words', () => {
  const words = [cue(0, 1, 'a'), cue(3, 4, 'b'), cue(6, 7, 'c'), cue(9, 10, 'd')];
  const levels = levelsWith([0, 1], [1.8, 2.2], [3, 4.28], [6, 7], [7.2, 8.7], [9, 10]);

  test('between two words is a likely filler, unless it belongs to a word or goes on for long', () => {
    const gaps = gapFillers(words, levels);
    expect(gaps).toEqual([{ startSec: 1.8, endSec: 2.2, kind: 'gap', text: '' }]);
    const heard = { startSec: 1.9, endSec: 2.1, kind: 'heard', text: 'uh' } as const;
    expect(mergeFillers([heard], gaps)).toEqual([heard]);
  });

  test('loudness is measured in frames, and voice lies above the noise', () => {
    const samples = Int16Array.from({ length: 16000 }, (_, at) => (at < 8000 ? 0 : at % 2 ? 16384 : -16384));
    const measured = frameLevelsDb(samples, 16000);
    expect([measured.length, measured[0], measured[99]]).toEqual([100, -100, expect.closeTo(-6.02, 1)]);
    expect(voiceThresholdDb(levelsWith([0, 5]))).toBe(-50);
  });

  test('a heard filler is marked on its sound, not on the pause before it', () => {
    const heard = [{ startSec: 1.2, endSec: 2, kind: 'heard', text: 'um' }] as const;
    expect(marksOnVoice(heard, words, levels)).toEqual([{ ...heard[0], startSec: 1.8, endSec: 2.2 }]);
  });
});

test('captions read as prose', () => {
  const lines = [
    cue(8, 9, 'after'),
    cue(0, 2, 'This is one'),
    cue(2, 4, 'sentence. "Is this?" Well...'),
    cue(4, 5, '  it  is.'),
    cue(7, 8, 'A pause,'),
  ];
  expect(captionsToPlainText(lines)).toBe(
    'This is one sentence.\n"Is this?"\nWell... it is.\n\nA pause, after\n',
  );
  expect(captionsToPlainText([])).toBe('');
});

test('markup of caption files is not shown, and words that look like it are', () => {
  const line = '{\\an8}<font color="#ff0000">Hey</font> <I>you</I>, <i>3 < 4 I <3 U <unsure>';
  expect(withoutMarkup(line)).toBe('Hey you, 3 < 4 I <3 U <unsure>');
});

test('of overlapping captions the later one shows, from its start to just before its end', () => {
  const lines = [cue(1, 3, 'a'), cue(2, 4, 'b')];
  expect([0.9, 1, 2.5, 3.5, 4].map((sec) => captionAt(lines, sec)?.text)).toEqual([
    ...[undefined, 'a', 'b', 'b', undefined],
  ]);
  // A cut's time, worked out on both sides of it, differs in its last digit.
  expect(captionAt([cue(0, 0.3, 'a'), cue(0.1 + 0.2, 1, 'b')], 0.3)?.text).toBe('b');
});

test('captions are burned in as they show: one that another covers goes on after it', () => {
  const lines = [cue(0, 9, 'a'), cue(2, 3, 'b'), cue(3, 4, 'c'), cue(8, 10, 'd'), cue(12, 13, 'e')];
  expect(captionsInTurn(lines).map(({ text, startSec, endSec }) => `${text} ${startSec}-${endSec}`)).toEqual([
    ...['a 0-2', 'b 2-3', 'c 3-4', 'a 4-8', 'd 8-10', 'e 12-13'],
  ]);
});

test('caption files are named after their film, with the language that sites read', () => {
  expect(srtNameFor('/v/talk.final.mp4')).toBe('/v/talk.final.en_US.srt');
  const typed = ['talk.srt', 'talk.en_us.srt', 'talk.fr_FR.SRT', 'talk.en_US', 'talk'];
  expect(new Set(typed.map(ensureSrtSuffix))).toEqual(new Set(['talk.en_US.srt']));
  expect(ensureSrtSuffix('talk.take2')).toBe('talk.take2.en_US.srt');
  const texts = ['talk.en_US.srt', 'talk.mp4', 'talk', 'talk.txt'];
  expect(new Set(texts.map(ensureTxtSuffix))).toEqual(new Set(['talk.txt']));
});
