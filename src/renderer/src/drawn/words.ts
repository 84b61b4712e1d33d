/** Letters whose typeface has not loaded would silently be drawn in another face. Answers whether any had to load. */
export async function loadFaces(font: string, words: string): Promise<boolean> {
  if (document.fonts.check(font, words)) return false;
  await document.fonts.load(font, words);
  return true;
}
