export type Direction = 'ltr' | 'rtl';

const FROM_RIGHT =
  /^[\p{sc=Hebrew}\p{sc=Arabic}\p{sc=Syriac}\p{sc=Thaana}\p{sc=Nko}\p{sc=Samaritan}\p{sc=Mandaic}\p{sc=Adlam}]/u;

/**
 * A typed line is read from the side that its first word says. Many begin with a foreign name: where most words are read
 * from the right, so is the line.
 */
export function directionOf(line: string): Direction {
  const words = line.match(/\p{L}\S*/gu) ?? [''];
  const fromRight = words.filter((word) => FROM_RIGHT.test(word));
  return fromRight[0] === words[0] || 2 * fromRight.length > words.length ? 'rtl' : 'ltr';
}
