import { TAGS_MAX } from '../types/youtube';

/** Arabic, Chinese and Japanese have commas of their own. */
export const COMMA = /[,،，、]/g;

/** Tags as YouTube takes them, parted by commas, without repeats; those that no longer fit are left out. */
export function tagsLine(tags: readonly string[], maxChars = TAGS_MAX): string {
  const fitting: string[] = [];
  let count = 0;
  for (const tag of cleanTags(tags)) {
    count += countedChars(tag) + (fitting.length > 0 ? 1 : 0);
    if (count > maxChars) break;
    fitting.push(tag);
  }
  return fitting.join(',');
}

/** What YouTube counts for the tags, the commas between them included. */
export function countTags(tags: readonly string[]): number {
  const clean = cleanTags(tags);
  return clean.reduce((sum, tag) => sum + countedChars(tag), Math.max(0, clean.length - 1));
}

/** YouTube puts a tag with a blank in quotation marks, and counts them. */
function countedChars(tag: string): number {
  return tag.length + (tag.includes(' ') ? 2 : 0);
}

function cleanTags(tags: readonly string[]): string[] {
  const taken = new Map<string, string>();
  for (const tag of tags) {
    const clean = tag
      .replaceAll('#', '')
      .replace(COMMA, ' ')
      .replace(/[<>\s]+/g, ' ')
      .trim();
    const key = clean.toLowerCase();
    if (clean !== '' && !taken.has(key)) taken.set(key, clean);
  }
  return [...taken.values()];
}
