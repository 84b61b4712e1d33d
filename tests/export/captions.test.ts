/*
 * Follows captions from the lines of a sound file to the exported picture. Lines belong to the
 * asset in seconds of its file, and `timelineCaptions` turns them into times of the edit by way of
 * the clips that play it. The other tests take such timed lines further: to SRT text and back, to
 * a list of images for FFmpeg's concat reader, and to wrapped and placed lines of text.
 */
import { describe, expect, test } from 'vitest';
import { buildCaptionConcat } from '#main/export/captionsList';
import { layoutCaption } from '#shared/captions/captionLayout';
import { parseSrt } from '#shared/captions/srt';
import { timelineCaptions } from '#shared/captions/timelineCaptions';
import { toSrt } from '#shared/captions/writeSrt';
import { wrapWords } from '#shared/lineBreaks';
import type { Clip, Project } from '#shared/types/project';
import { aClip, aProject } from '../support/documents';

/** The song is heard with lines at 1 to 3, 5 to 7 and 12 to 14 seconds of its file. */
function captioned(...clips: Partial<Clip>[]): Project {
  // Each clip plays the first 20 seconds of the song from the start of the timeline, unless the
  // test says otherwise.
  const project = aProject(
    clips.map((clip) => aClip({ assetId: 'song', trackId: 'a1', sourceOutSec: 20, ...clip })),
  );
  const song = project.assets.find(({ id }) => id === 'song');
  const line = (startSec: number, endSec: number, text: string) => ({ startSec, endSec, text });
  if (song) song.captions = [line(1, 3, 'one'), line(5, 7, 'two'), line(12, 14, 'three')];
  return project;
}

function shown(project: Project): string[] {
  return timelineCaptions(project).map(({ startSec, endSec, text }) => `${text} ${startSec}-${endSec}`);
}

// In the case of the cut, source 5.7 to 6 is missing. The line from 5 to 7 shows at 5 to 5.7 and
// again at 5.7 to 6.7, which joins into 5 to 6.7. The third clip goes back to source 5 at 6.7, so
// the same words start anew and last until 8.7. At double speed, 5 to 7 becomes 2.5 to 3.5.
test.each<[string, Partial<Clip>[], string[]]>([
  ['follow the clip', [{ timelineStartSec: 10 }], ['one 11-13', 'two 15-17', 'three 22-24']],
  ['end at a cut', [{ sourceOutSec: 6 }], ['one 1-3', 'two 5-6']],
  [
    'are one line across a cut that takes a little out, and two where the words are said again',
    [
      { sourceOutSec: 5.7 },
      { timelineStartSec: 5.7, sourceInSec: 6, sourceOutSec: 7 },
      { timelineStartSec: 6.7, sourceInSec: 5, sourceOutSec: 7 },
    ],
    ['one 1-3', 'two 5-6.7', 'two 6.7-8.7'],
  ],
  ['are left out when a cut leaves a sliver', [{ sourceOutSec: 5.1 }], ['one 1-3']],
  ['run as fast as the clip', [{ speed: 2 }], ['one 0.5-1.5', 'two 2.5-3.5', 'three 6-7']],
  ['stay when the clip is silent', [{ muted: true, volume: 0, sourceOutSec: 4 }], ['one 1-3']],
  [
    'come in the order of the edit',
    [
      { timelineStartSec: 8, sourceOutSec: 4 },
      { timelineStartSec: 0, sourceInSec: 4, sourceOutSec: 8 },
    ],
    ['two 1-3', 'one 9-11'],
  ],
])('captions %s', (_, clips, expected) => {
  const project = captioned(...clips);
  // Muting and hiding the tracks must change nothing, so it is done in every case.
  for (const track of project.tracks) Object.assign(track, { muted: true, hidden: true });
  expect(shown(project)).toEqual(expected);
});

test('captions are written as SRT and read back the same', () => {
  const cues = [
    { startSec: 0, endSec: 1.5, text: 'First' },
    { startSec: 3723.4567, endSec: 3725, text: 'Last' },
  ];
  // SRT holds whole milliseconds: 3723.4567 s is 1 h, 2 min and 3.4567 s, written as 01:02:03,457.
  // It is therefore read back as 3723.457, the one difference allowed.
  const srt = toSrt(cues);
  expect(srt).toBe(
    '1\r\n00:00:00,000 --> 00:00:01,500\r\nFirst\r\n\r\n2\r\n01:02:03,457 --> 01:02:05,000\r\nLast\r\n',
  );
  expect(parseSrt(srt)).toEqual([cues[0], { ...cues[1], startSec: 3723.457 }]);
  expect(toSrt([])).toBe('');
});

/**
 * Writes the expected list: each argument becomes a file line and a duration line. The blank is
 * named once more at the end without a duration, and the text ends in a line break.
 */
const list = (...lines: string[]) =>
  ['ffconcat version 1.0', ...lines.flatMap((line) => line.split(', ')), "file 'blank.png'", ''].join('\n');

test('burned captions fill the edit, with blanks between them', () => {
  const frames = [
    { file: 'c1.png', startSec: 1, endSec: 3 },
    { file: 'c2.png', startSec: 4, endSec: 5 },
  ];
  expect(buildCaptionConcat(frames, 'blank.png', 6)).toBe(
    list(
      "file 'blank.png', duration 1",
      "file 'c1.png', duration 2",
      "file 'blank.png', duration 1",
      "file 'c2.png', duration 1",
      "file 'blank.png', duration 1",
    ),
  );
  // Thirds of a second can't be written exactly. Rounding each length on its own would add up:
  // 3000 times 0.333 is 999, a whole second short. The sum has to stay within 0.005 of 1000.
  const thirds = Array.from({ length: 3000 }, (_, at) => ({
    file: 'c.png',
    startSec: at / 3,
    endSec: (at + 1) / 3,
  }));
  const lengths = buildCaptionConcat(thirds, 'blank.png', 1000).matchAll(/^duration (.*)$/gm);
  expect([...lengths].reduce((sum, [, length]) => sum + Number(length), 0)).toBeCloseTo(1000);
  // Out of order, overlapping and beyond both ends of the edit. The earlier one is cut to 0 to 2,
  // the other waits until 2 although it starts at 1, and stops at 4 where the edit ends.
  const overlapping = [
    { file: 'b.png', startSec: 1, endSec: 9 },
    { file: 'a.png', startSec: -1, endSec: 2 },
  ];
  expect(buildCaptionConcat(overlapping, 'blank.png', 4)).toBe(
    list("file 'a.png', duration 2", "file 'b.png', duration 2"),
  );
});

describe('a burned caption', () => {
  // Every character is 5 wide, so the width of 50 used below holds ten. 'aaaa bbbb' takes 45 and
  // fits, while a third word would make it 70. 'example.org/a-z' takes 75 and still stays whole.
  const fiveEach = (text: string) => text.length * 5;

  test.each([
    ['fills its lines', 'aaaa bbbb cccc', ['aaaa bbbb', 'cccc']],
    [
      'breaks between words that are written together',
      '今日はとても良い天気です。',
      ['今日はとても良い', '天気です。'],
    ],
    [
      'keeps what is written together in other letters than Hiragana',
      '去年は地図がなくて三時間もスマートフォンで',
      ['去年は地図がなくて', '三時間も', 'スマートフォンで'],
    ],
    [
      'parts phrases that are too long',
      'これからもよろしくおねがいします',
      ['これからもよろしく', 'おねがいします'],
    ],
    ['never breaks a word', 'on example.org/a-z – yes', ['on', 'example.org/a-z', '– yes']],
  ])('%s', (_, text, lines) => expect(wrapWords(text, 50, fiveEach)).toEqual(lines));

  test('stands in the middle above the lower edge, its last line lowest', () => {
    // The empty line is dropped, and a mixture of line breaks is understood. The Hebrew line gets
    // its direction from its letters.
    const { fontPx, lines } = layoutCaption('hello\r\n\nשלום', 1080, 1920, fiveEach);
    expect(fontPx).toBe(65);
    expect(lines.map(({ text, direction }) => [text, direction])).toEqual([
      ['hello', 'ltr'],
      ['שלום', 'rtl'],
    ]);
    expect(lines.map(({ boxX, boxW }) => boxX + boxW / 2)).toEqual([540, 540]);
    // The last box ends at 92 % of the height, 0.92 × 1920 = 1766.4. The line above ends one line
    // height higher, 1.45 × 65 = 94.25.
    expect(lines.map(({ boxY, boxH }) => boxY + boxH)).toEqual([
      expect.closeTo(1766.4 - 1.45 * 65),
      expect.closeTo(1766.4),
    ]);
  });
});
