/** The tags that SRT files may hold, and the places and looks that subtitle editors write into them. */
const MARKUP = /<\/?(?:b|i|u|s|font)(?:\s[^<>]*)?>|\{\\[^{}]*\}/gi;

/** The words of a caption as they are shown and read. Its file keeps them as they were written. */
export function withoutMarkup(text: string): string {
  return text.replace(MARKUP, '');
}
