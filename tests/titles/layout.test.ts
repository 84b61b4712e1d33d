/*
 * Checks the arithmetic that places a title's words: the size of the picture, the position and
 * direction of its lines, the band behind them, the way moving words travel, and where a long line
 * is broken. No font is involved. The layouts measure 50 for each character at size 100, and the
 * line breaks count 1 for each, so the expected numbers can be worked out by hand.
 */
import { expect, test } from 'vitest';
import { breakLine } from '#shared/titles/breakLine';
import { layoutTitle, titleName } from '#shared/titles/titleLayout';
import { titleMotionRect } from '#shared/titles/titleMotion';
import { defaultTitle, type TitleDoc } from '#shared/types/title';

/**
 * Width first, then height, in the order in which layout() takes them apart.
 */
const TALL = [1080, 1920] as const;
const WIDE = [1920, 1080] as const;

/** As a typewriter does: each letter is half as wide as it is tall. */
const layout = (
  change: Partial<TitleDoc>,
  isCard = false,
  [width, height]: readonly [number, number] = TALL,
) => {
  // The size is set before the test's own change, so a test may still choose another. Spreading
  // the text counts code points, not UTF-16 units.
  const doc = { ...defaultTitle(isCard), size: 100, ...change };
  return layoutTitle(doc, width, height, (text) => [...text].length * 50);
};

test('still words stand in the safe area, and their picture is as large as the canvas', () => {
  const { width, height, lines, paintBackground } = layout({ text: 'Hello\nWorld' });
  // "Hello" is 5 × 50 = 250 wide, and (1080 - 250) / 2 = 415. A line takes 120 at this size, so
  // the second one ends at 1766 and leaves 154 free below it.
  expect([width, height, paintBackground, lines[0]?.x, (lines[1]?.y ?? 0) + 120]).toEqual([
    ...[1080, 1920, false, 415, 1766],
  ]);
  expect(layout({ align: 'left' }, true, WIDE)).toMatchObject({ paintBackground: true, lines: [{ x: 115 }] });
  // Three letters are 150 wide, and their right end keeps the same 115 from the edge as the
  // left-aligned line above.
  expect(layout({ text: 'abc', align: 'right' }, false, WIDE).lines).toMatchObject([{ x: 1920 - 115 - 150 }]);
});

test('the picture of moving words is as large as they are', () => {
  // Four lines of 120 make 480, and 100 more are left around them. The width stays that of the
  // canvas.
  expect(layout({ text: 'a\nb\nc\nd', motion: 'roll' })).toMatchObject({ width: 1080, height: 580 });
  // A crawl is one line: the ends are trimmed, the empty line is dropped and the rest is joined by
  // five spaces. That is 9 characters or 450, with 50 free on either side: 550.
  expect(layout({ text: ' ab \n\ncd', motion: 'crawl' })).toMatchObject({
    width: 550,
    lines: [{ text: 'ab     cd', x: 50 }],
  });
  // Blank words still give one line with a space, so the picture never has a width of nothing.
  expect(layout({ text: ' \n ', motion: 'crawl' }).lines).toMatchObject([{ text: ' ' }]);
});

test('words that are read from the right come in from the left, the first one ahead', () => {
  // The left edge of a picture 4000 wide on a canvas of 1080. At 1080 it is just out on the right,
  // at -4000 just out on the left. Hebrew words take the same way backwards.
  const leftAt = (text: string, progress: number) => {
    const title = { text, motion: 'crawl', place: 'top' } as const;
    const rect = titleMotionRect(title, 4000, 200, ...TALL, { scale: 1, x: 0, y: 0 }, progress);
    return rect.centerX - rect.width / 2;
  };
  expect([leftAt('News today', 0), leftAt('News today', 1)]).toEqual([1080, -4000]);
  expect([leftAt('חדשות היום', 0), leftAt('חדשות היום', 1)]).toEqual([-4000, 1080]);
});

test('each line is read from its own side, in all its pieces', () => {
  // The first line is broken in three, and all pieces stay right to left, even those that begin
  // with Latin letters. The second stays left to right although it holds a Hebrew word.
  const text = 'iPhone 15 הגיע לישראל עם Pro Max חדש\nNew: שלום';
  expect(layout({ text }).lines.map((line) => [line.text, line.direction])).toEqual([
    ['iPhone 15 הגיע', 'rtl'],
    ['לישראל עם Pro', 'rtl'],
    ['Max חדש', 'rtl'],
    ['New: שלום', 'ltr'],
  ]);
});

test('a band lies behind the words, if there are any', () => {
  // Four letters are 200 wide and start at 440. The band adds 30 on either side, 410 and 260, and
  // 18 above and below a line of 120, which makes 156.
  expect(layout({ text: 'abcd', box: true }).box).toEqual({ x: 410, y: 1628, w: 260, h: 156 });
  expect(layout({ text: '\n', box: true }).box).toBeNull();
});

// The width is a number of code points. At 14, filling lines greedily would give "one two three"
// and "four"; evened out they are 7 and 10 long. A family emoji is five code points, so two fit
// into 12 and a third would need 15. "プロジ" would fit into 3, but the next line would then begin
// with the small "ェ", so the break comes earlier.
test.each([
  ['what fits stays as it is', ' a  b ', 10, [' a  b ']],
  ['lines are about as long as each other', 'one two three four', 14, ['one two', 'three four']],
  ['a word that is too long is broken', 'an extraordinary day', 8, ['an', 'extrao', 'rdinar', 'y day']],
  ['a hyphen may end a line', 'the state-of-the-art', 16, ['the state-', 'of-the-art']],
  ['marks stay with their word', 'wait – what (if) so', 7, ['wait –', 'what', '(if) so']],
  ['Japanese breaks between words', '第一章 旅の始まり', 6, ['第一章', '旅の始まり']],
  [
    'so does what Japanese writes without any sign of them',
    'いっしょにいこう！',
    5,
    ['いっしょに', 'いこう！'],
  ],
  ['brackets stay with what they hold', '見て「すごい」ね', 6, ['見て', '「すごい」ね']],
  ['no small kana begins a line', 'プロジェクト', 3, ['プロ', 'ジェ', 'クト']],
  ['not even marks run out of the picture', 'えーーーーー', 4, ['えーー', 'ーーー']],
  ['emoji stay whole', '👩‍👩‍👧👩‍👩‍👧👩‍👩‍👧', 12, ['👩‍👩‍👧👩‍👩‍👧', '👩‍👩‍👧']],
])('%s', (_, text, width, lines) => {
  expect(breakLine(text, width, (line) => [...line].length)).toEqual(lines);
});

test.each([
  [defaultTitle(false), 'Title: Title'],
  [defaultTitle(true), 'Card: Title Card'],
  [{ ...defaultTitle(false), text: ' \n  Hello world ' }, 'Title: Hello world'],
  [{ ...defaultTitle(false), text: '' }, 'Title: Title'],
  [{ ...defaultTitle(true), text: 'x'.repeat(30) }, `Card: ${'x'.repeat(27)}...`],
])('the media bin names a title by its first words', (doc, name) => {
  // Blank lines before the first words are passed over, and without any words the name falls back
  // to "Title". Thirty letters are cut to 27 and three dots.
  expect(titleName(doc)).toBe(name);
});
