// What the pictures that the program makes are drawn from.

import { cleanColor } from '../../colors';
import type {
  StoryboardDoc,
  StoryboardPicture,
  StoryboardStroke,
  StoryboardText,
} from '../../types/storyboard';
import { defaultTitle, TITLE_MAX_SIZE, TITLE_MIN_SIZE, type TitleDoc } from '../../types/title';
import { anyNumber, flag, id, listOf, type Mend, number, oneOf, optional, record, text } from './mends';

/**
 * Supplies the fallbacks for title below.
 */
const usual = defaultTitle(false);

export function color(otherwise: string): Mend<string> {
  return (stored) => cleanColor(stored, otherwise);
}

/**
 * Each member has a fallback, so only a stored value that is no record is lost. A size past a
 * limit moves to that limit, while one that is no finite number becomes usual.size.
 */
export const title = record<TitleDoc>({
  text: text(''),
  size: number(usual.size, TITLE_MIN_SIZE, TITLE_MAX_SIZE),
  color: color(usual.color),
  bold: flag(usual.bold),
  align: oneOf('center', ['left', 'right']),
  place: oneOf('bottom', ['top', 'middle']),
  outline: flag(usual.outline),
  box: flag(usual.box),
  // Only a stored null stays null; a missing background is undefined and goes through cleanColor.
  background: (stored) => (stored === null ? null : cleanColor(stored, '#000000')),
  motion: oneOf('still', ['roll', 'crawl']),
});

/**
 * Missing strokes or texts become empty lists, but missing images stay missing. A bad number in
 * points turns into 0 instead of dropping out, so the numbers after it keep their places.
 */
export const storyboard = record<StoryboardDoc>({
  strokes: listOf(
    record<StoryboardStroke>({
      id: id('stroke'),
      color: color('#000000'),
      width: anyNumber(1),
      points: listOf(anyNumber(0)),
    }),
  ),
  texts: listOf(
    record<StoryboardText>({
      id: id('text'),
      x: anyNumber(0),
      y: anyNumber(0),
      text: text(''),
      color: color('#000000'),
      size: anyNumber(1),
    }),
  ),
  images: optional(
    listOf(
      record<StoryboardPicture>({
        id: id('pic'),
        path: text(''),
        x: anyNumber(0),
        y: anyNumber(0),
        w: anyNumber(1),
        h: anyNumber(1),
      }),
    ),
  ),
});
