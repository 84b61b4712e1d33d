// Words on a surface. A page sets its texts by itself; a surface has to be told.

const RIGHT_TO_LEFT =
  /^[\p{sc=Hebrew}\p{sc=Arabic}\p{sc=Syriac}\p{sc=Thaana}\p{sc=Nko}\p{sc=Samaritan}\p{sc=Mandaic}\p{sc=Adlam}]/u;

/** A line is read from the side that its first letter says. */
export function directionOf(line: string): CanvasDirection {
  const [letter = ''] = /\p{L}/u.exec(line) ?? [];
  return RIGHT_TO_LEFT.test(letter) ? 'rtl' : 'ltr';
}

/** Letters whose typeface has not loaded would silently be drawn in another face. Answers whether any had to load. */
export async function loadFaces(font: string, words: string): Promise<boolean> {
  if (document.fonts.check(font, words)) return false;
  await document.fonts.load(font, words);
  return true;
}
