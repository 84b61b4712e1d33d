/*
 * Checks the rules between the recogniser's output and finished captions, with plain values and no
 * files. The main path is `parseWhisper`, which makes words from tokens, then `wordsOnVoice`,
 * which shifts them to where voice was found, then `spokenCaptions`, which drops fillers and parts
 * the rest into cues. Other tests cover fillers found in silence between words, plain text,
 * markup, overlapping cues and file names. Times are in seconds, except in the recogniser's JSON.
 */
import { describe, expect, test } from 'vitest';
import { ensureTxtSuffix, languageInName, srtNameFor, typedSrtName } from '#shared/captions/fileNames';
import { heardFillers, isFillerWord, stripFillers } from '#shared/captions/fillerWords';
import { withoutMarkup } from '#shared/captions/markup';
import { captionsToPlainText } from '#shared/captions/plainText';
import { spokenCaptions } from '#shared/captions/spokenCaptions';
import { captionAt, captionsInTurn } from '#shared/captions/timelineCaptions';
import { gapFillers, mergeFillers, missedSec } from '#shared/captions/voiceGaps';
import { voiceRuns } from '#shared/captions/voiceRuns';
import { parseWhisper, type SpokenWord } from '#shared/captions/whisperJson';
import { wordsOnVoice } from '#shared/captions/wordTimes';
import { SpanList } from '#shared/project/spanList';
import type { CaptionCue } from '#shared/types/captions';

const cue = (startSec: number, endSec: number, text: string): CaptionCue => ({ startSec, endSec, text });

test('only whole filler sounds are filler words', () => {
  // Case and punctuation may vary, but not freely: "Er." and "Um," are fillers, while "ER" and
  // "UM," in capitals are not.
  const fillers = 'uh Um, uhh... ummm Er. erm Ah, hmm Mm, mhm uhm'.split(' ');
  const words = "under um-brella are hum a I Huh? mom 50mm 100m $5M 3M ER UM, M. ähm I'm".split(' ');
  // The lists are filtered down to the wrong ones and compared with an empty list, so a failure
  // names the words.
  expect(fillers.filter((word) => !isFillerWord(word))).toEqual([]);
  expect(words.filter(isFillerWord)).toEqual([]);
});

// Removing a filler may change its neighbours. In "it, uh." the comma gives way to the filler's
// full stop, and in "works. Uh, then" the next word gets a capital since it now opens the
// sentence. Dots after a filler go with it.
test.each([
  ['So, uh, we begin', 'So, we begin'],
  ['Um, right.', 'Right.'],
  ['we uh went to the um shop', 'we went to the shop'],
  ['and that was it, uh.', 'and that was it.'],
  ['It works. Uh, then we', 'It works. Then we'],
  ['well uh? sure', 'well? Sure'],
  ['I made $5M um... yes', 'I made $5M yes'],
])('"%s" is shown as "%s"', (heard, shown) => {
  const words = heard.split(' ').map((text) => ({ text }));
  expect(stripFillers(words).map(({ text }) => text)).toEqual(shown.split(' '));
});

/**
 * Offsets are in milliseconds and `t_dtw` in hundredths of a second; -1 means that there is none.
 */
const token = (text: string, from: number, to: number, t_dtw = -1) => ({
  text,
  offsets: { from, to },
  t_dtw,
});

// A word starts at a leading blank and takes in the tokens after it: " u" and "h" give "uh" at
// 0.4-0.9. A usable `t_dtw` replaces the start, so "So," begins at 0.1 instead of 0, and its comma
// moves the end to 0.35. Markers, the token without times and the blank audio leave no word, while
// "[Music]" stays one. The lone " ?" joins "now" without making it longer.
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
      // As in French.
      { text: ' ?', offsets: { from: 900, to: 950 }, tokens: [token(' ?', 900, 950)] },
      { text: ' [BLANK_AUDIO]', offsets: { from: 2000, to: 3000 } },
      { text: ' [Music]', offsets: { from: 3000, to: 4000 }, tokens: [token(' [Music]', 3000, 4000)] },
      // The recogniser has lost its place.
      { text: ' on go', offsets: { from: 4000, to: 4000 }, tokens: [token(' on go', 4000, 4000, 400)] },
      {
        text: ' go on',
        offsets: { from: 4000, to: 4000 },
        tokens: [token(' go', 4000, 4000, 410), token(' on', 4000, 4000, 430)],
      },
    ],
  });
  const { language, words } = parseWhisper(json);
  expect(language).toBe('en');
  // Matched loosely, because the words carry more fields than a cue has.
  expect(words).toMatchObject([
    ...[cue(0.1, 0.35, 'So,'), cue(0.4, 0.9, 'uh'), cue(0.8, 0.81, 'now ?'), cue(3, 4, '[Music]')],
    ...[cue(4.1, 4.1, 'go'), cue(4.3, 4.3, 'on')],
  ]);
  // Only "uh" is a filler here, and it keeps its own times.
  expect(heardFillers(words)).toEqual([{ startSec: 0.4, endSec: 0.9, kind: 'heard', text: 'uh' }]);
});

describe('captions stand while their words are said', () => {
  type Given = readonly [sec: number, text: string];
  /** A line whose words are given at these times; its passage is as long as the recogniser likes. */
  const line = (startSec: number, endSec: number, ...given: readonly Given[]): SpokenWord[] =>
    given.map(([sec, text]) => ({ ...cue(sec, endSec, text), gap: ' ', passage: { startSec, endSec } }));
  // Takes words and voice through both steps and prints one decimal, so that tiny float
  // differences don't matter.
  const shown = (words: readonly SpokenWord[], voice: [number, number][]) => {
    const runs = voice.map(([startSec, endSec]) => ({ startSec, endSec }));
    const cues = spokenCaptions(wordsOnVoice(words, new SpanList(runs)), true);
    return cues.map(({ startSec, endSec, text }) => `${startSec.toFixed(1)}-${endSec.toFixed(1)} ${text}`);
  };

  // A caption starts with its voice and ends a tenth of a second after it. In the first case "Um,"
  // and "right." are given at 8.4 and 8.8, but the voice comes at 12-12.4 and 13-13.5, so "Right."
  // shows at 13.0-13.6. In the noise case two runs follow after the same pause of 0.18: the one of
  // 0.16 seconds is the end of "boxes.", the one of 0.34 is a filler and stays outside. Without
  // voice the given times stand.
  test.each<{ what: string; lines: SpokenWord[][]; voice: [number, number][]; captions: string[] }>([
    {
      what: 'after a pause, where the words are given seconds too early',
      lines: [line(0, 6.4, [1, 'We'], [1.3, 'begin.']), line(6.4, 20, [8.4, 'Um,'], [8.8, 'right.'])],
      voice: [
        [1, 2],
        [12, 12.4],
        [13, 13.5],
      ],
      captions: ['1.0-2.1 We begin.', '13.0-13.6 Right.'],
    },
    {
      what: 'where somebody pauses within a line',
      lines: [line(0, 20, [1, 'Right.'], [5, 'Now'], [5.5, 'um'], [9.6, 'we'], [9.9, 'begin.'])],
      voice: [
        [1, 1.5],
        [5, 5.3],
        [5.5, 5.9],
        [9.8, 10.6],
      ],
      captions: ['1.0-1.6 Right.', '5.0-5.4 Now', '9.8-10.7 we begin.'],
    },
    {
      what: 'where the last word is given a little late, and the next line follows at once',
      lines: [line(0, 3, [1, 'Six'], [1.9, 'keys']), line(3, 9, [3, 'on'], [3.2, 'desks'])],
      voice: [
        [1, 1.8],
        [3, 4],
      ],
      captions: ['1.0-1.9 Six keys', '3.0-4.1 on desks'],
    },
    {
      what: 'where the first word is given in the last moment of the line before',
      lines: [line(0, 1.9, [1, 'Go'], [1.3, 'on.']), line(1.9, 6, [1.97, 'We'], [4.3, 'see.'])],
      voice: [
        [1, 2],
        [4, 5],
      ],
      captions: ['1.0-2.1 Go on.', '4.0-5.1 We see.'],
    },
    {
      what: 'where the first word after a pause is given late, and the last one when its voice is over',
      lines: [
        line(0, 9, [1.45, 'We'], [1.8, 'can'], [2.2, 'begin'], [2.55, 'now.']),
        line(2.6, 9, [2.9, 'Press'], [3.4, 'the'], [3.6, 'small'], [4, 'pound'], [4.4, 'key.']),
      ],
      voice: [
        [1, 2.4],
        [2.7, 4.8],
      ],
      captions: ['1.0-2.5 We can begin now.', '2.7-4.9 Press the small pound key.'],
    },
    {
      what: 'where the middle of the last word is too soft to be heard',
      lines: [line(0, 5, [1, 'Go'], [1.3, 'outside.'])],
      voice: [
        [1, 1.6],
        [1.78, 2],
      ],
      captions: ['1.0-2.1 Go outside.'],
    },
    {
      what: 'where noise hides all but the soft end of the last word, but not through the filler after it',
      lines: [line(0, 5, [1, 'Six'], [1.4, 'boxes.']), line(5, 9, [5, 'Go'], [5.4, 'slow.'])],
      voice: [
        [1, 1.68],
        [1.86, 2.02],
        [5, 5.68],
        [5.86, 6.2],
      ],
      captions: ['1.0-2.1 Six boxes.', '5.0-5.8 Go slow.'],
    },
    {
      what: 'unless no voice is found',
      lines: [line(2, 4, [2, 'Hm'], [3, 'yes'])],
      voice: [],
      captions: ['3.0-3.2 Yes'],
    },
  ])('$what', ({ lines, voice, captions }) => expect(shown(lines.flat(), voice)).toEqual(captions));

  // Each letter is a token of `letterSec` seconds. The first Japanese sentence has six letters, so
  // it lasts from 1.0 to 1 + 6 * 0.2 = 2.2, where the next one starts. That has ten, ends at 4.2
  // and stays until 4.3.
  test.each([
    ['右手は赤です 今日は私の誕生日です', 0.2, ['1.0-2.2 右手は赤です', '2.2-4.3 今日は私の誕生日です']],
    [
      'วันนี้เราจะไปเที่ยวตลาดน้ำที่กรุงเทพและกินก๋วยเตี๋ยวด้วยกัน',
      0.07,
      ['1.0-3.0 วันนี้เราจะไปเที่ยวตลาดน้ำที่', '3.0-5.3 กรุงเทพและกินก๋วยเตี๋ยวด้วยกัน'],
    ],
  ])('in scripts without blanks, too, where a blank parts sentences: %s', (text, letterSec, captions) => {
    // A blank is taken together with the letter after it, as the recogniser does, and takes no
    // time of its own. With the `u` flag the text is split by code points, so Thai vowel signs and
    // tone marks are separate tokens.
    const letters = text.match(/ ?./gu) ?? [];
    const tokens = letters.map((letter, at) =>
      token(letter, 1000 * (1 + letterSec * at), 1000 * (1 + letterSec * (at + 1))),
    );
    const endSec = 1 + letterSec * letters.length;
    const transcription = [{ text, offsets: { from: 0, to: 1000 * endSec }, tokens }];
    const { words } = parseWhisper(JSON.stringify({ transcription }));
    // One run of voice covers the whole text, so the parting can't come from a pause.
    expect(shown(words, [[1, endSec]])).toEqual(captions);
  });
});

// Every word lasts 0.6 seconds, and "~" is a silence of that length. One such silence parts after
// a full stop but not after "So,". Without silence, long text is parted at a sentence end, after a
// comma or before a phrase, and the dots of "Dr." and "p.m." end nothing.
test.each([
  ['Goodbye. ~ Thank you for trying out the menu.', 'Goodbye. / Thank you for trying out the menu.'],
  [
    'Yes. That is right. Now press the pound key twice.',
    'Yes. That is right. / Now press the pound key twice.',
  ],
  [
    'Press 1 to play the message again, or 2 to erase it.',
    'Press 1 to play the message again, / or 2 to erase it.',
  ],
  [
    'You may quit voicemail by pressing the pound key.',
    'You may quit voicemail by / pressing the pound key.',
  ],
  ['So, ~ we begin. ~ ~ Right.', 'So, we begin. / Right.'],
  ['We met Dr. Jones at 5 p.m. on Friday.', 'We met Dr. Jones at 5 p.m. on Friday.'],
  [
    '오늘은 서울에서 가장 유명한 가게를 소개해 드리겠습니다.',
    '오늘은 서울에서 가장 유명한 / 가게를 소개해 드리겠습니다.',
  ],
])('"%s" is parted as "%s"', (said, lines) => {
  const passage = { startSec: 0, endSec: 60 };
  const words = said
    .split(' ')
    .map((text, at) => ({ ...cue(0.6 * at, 0.6 * at + 0.6, text), gap: ' ', passage }));
  // The "~" entries are removed after the times were given out, so their slots stay empty.
  const cues = spokenCaptions(
    words.filter(({ text }) => text !== '~'),
    true,
  );
  expect(cues.map(({ text }) => text).join(' / ')).toBe(lines);
});

/** Ten seconds in frames of a hundredth, loud between these times. */
function levelsWith(...voiced: readonly (readonly [number, number])[]): Float32Array {
  // A span includes its first frame and excludes its last. The rounding is needed because a
  // product such as 2.2 * 100 comes out slightly above 220 and would take in one frame too many.
  return Float32Array.from({ length: 1000 }, (_, frame) =>
    voiced.some(([from, to]) => frame >= Math.round(from * 100) && frame < Math.round(to * 100)) ? -20 : -80,
  );
}

describe('voice without words', () => {
  const words = [cue(0, 1, 'a'), cue(3, 4, 'b'), cue(6, 7, 'c'), cue(9, 10, 'd')];
  // Besides the four words there is a lone sound at 1.8-2.2, a tail of 0.28 seconds on "b", and
  // 1.5 seconds of voice at 7.2-8.7.
  const levels = levelsWith([0, 1], [1.8, 2.2], [3, 4.28], [6, 7], [7.2, 8.7], [9, 10]);

  test('between two words is a likely filler, unless it belongs to a word or goes on for long', () => {
    const gaps = gapFillers(words, voiceRuns({ sound: levels, speech: levels }));
    // Only the lone sound is left: the tail belongs to "b", and the long stretch is too long for a
    // filler.
    expect(gaps).toEqual([{ startSec: 1.8, endSec: 2.2, kind: 'gap', text: '' }]);
    const heard = { startSec: 1.9, endSec: 2.1, kind: 'heard', text: 'uh' } as const;
    // A filler that was heard as a word replaces the likely one it overlaps, so the sound is not
    // counted twice.
    expect(mergeFillers([heard], gaps)).toEqual([heard]);
  });

  test('is music where words are far apart, and missed words where it goes on', () => {
    const voice = voiceRuns({ sound: levels, speech: levels });
    const ends = [cue(0, 1, 'a'), cue(9, 10, 'd')];
    expect(gapFillers(ends, voice)).toEqual([]);
    // With only "a" and "d" known, the voice between them adds up to 0.4 + 1.28 + 1 + 1.5 = 4.18
    // seconds. With all four words nothing counts as missed, not even the 1.5 seconds after "c".
    expect([missedSec(ends, voice), missedSec(words, voice)]).toEqual([expect.closeTo(4.18), 0]);
  });
});

// The lines are given out of order and must be sorted by start. The two seconds between 5 and 7
// make a new paragraph, "Well..." does not end its sentence, and no captions give an empty text
// without a line break.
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

// The full-width marks end a sentence without a blank after them. The one in 「すごい！」 doesn't, since
// the sentence goes on after the quote.
test.each([
  [
    'こんにちは。今日は',
    '動画です！「すごい！」と言った。',
    'こんにちは。\n今日は 動画です！\n「すごい！」と言った。\n',
  ],
  ['كيف حالك؟ أنا', 'بخير.', 'كيف حالك؟\nأنا بخير.\n'],
  ['नमस्ते। आज', 'हम चलेंगे।', 'नमस्ते।\nआज हम चलेंगे।\n'],
])('sentences also end with the marks of other languages: %s', (first, second, text) => {
  expect(captionsToPlainText([cue(0, 1, first), cue(1, 2, second)])).toBe(text);
});

// Known tags go in either case and even when never closed, while "<3", "3 < 4" and "<unsure>" are
// text.
test('markup of caption files is not shown, and words that look like it are', () => {
  const line = '{\\an8}<font color="#ff0000">Hey</font> <I>you</I>, <i>3 < 4 I <3 U <unsure>';
  expect(withoutMarkup(line)).toBe('Hey you, 3 < 4 I <3 U <unsure>');
});

// At 2.5 both lines run and "b" wins as it began later. At 4 nothing shows, because the end is
// exclusive.
test('of overlapping captions the later one shows, from its start to just before its end', () => {
  const lines = [cue(1, 3, 'a'), cue(2, 4, 'b')];
  expect([0.9, 1, 2.5, 3.5, 4].map((sec) => captionAt(lines, sec)?.text)).toEqual([
    ...[undefined, 'a', 'b', 'b', undefined],
  ]);
  // A cut's time, worked out on both sides of it, differs in its last digit.
  expect(captionAt([cue(0, 0.3, 'a'), cue(0.1 + 0.2, 1, 'b')], 0.3)?.text).toBe('b');
});

// "a" runs from 0 to 9, is hidden by "b" and "c" from 2 to 4 and comes back for 4-8. Then "d"
// covers it past its end, so it doesn't return. The pause from 10 to 12 stays empty.
test('captions are burned in as they show: one that another covers goes on after it', () => {
  const lines = [cue(0, 9, 'a'), cue(2, 3, 'b'), cue(3, 4, 'c'), cue(8, 10, 'd'), cue(12, 13, 'e')];
  expect(captionsInTurn(lines).map(({ text, startSec, endSec }) => `${text} ${startSec}-${endSec}`)).toEqual([
    ...['a 0-2', 'b 2-3', 'c 3-4', 'a 4-8', 'd 8-10', 'e 12-13'],
  ]);
});

// An empty code counts as English, and one without a known region adds nothing to the name, so
// reading it back gives an empty language.
test('caption files are named after their film, with the language that sites read', () => {
  const names = ['en', 'de', 'fil', '', 'Plattdüütsch'].map((code) => srtNameFor('/v/talk.final.mp4', code));
  expect(names.map((name) => name.replace('/v/talk.final', ''))).toEqual([
    ...['.en_US.srt', '.de_DE.srt', '.fil_PH.srt', '.en_US.srt', '.srt'],
  ]);
  expect(names.map(languageInName)).toEqual(['en', 'de', 'fil', 'en', '']);
  // A language already in the name is replaced, not followed by a second one.
  expect(srtNameFor('/v/talk.en_US.srt', 'de')).toBe('/v/talk.de_DE.srt');

  // The language of the suggested name is added unless the typed name has its own. ".take2" is
  // part of the name and not an ending to cut off.
  const typed = ['talk.srt', 'talk.take2', 'talk.fr_FR.SRT', 'talk.de_de'];
  expect(typed.map((name) => typedSrtName(name, '/v/film.de_DE.srt'))).toEqual([
    ...['talk.de_DE.srt', 'talk.take2.de_DE.srt', 'talk.fr_FR.srt', 'talk.de_de.srt'],
  ]);
  expect(typedSrtName('talk', '/v/film.srt')).toBe('talk.srt');

  const texts = ['talk.en_US.srt', 'talk.mp4', 'talk', 'talk.txt'];
  // A set with one entry means that all four names became the same.
  expect(new Set(texts.map(ensureTxtSuffix))).toEqual(new Set(['talk.txt']));
});
