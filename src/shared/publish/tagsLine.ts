const YOUTUBE_TAGS_MAX_CHARS = 500;

/** Tags as YouTube takes them, parted by commas, without repeats; those that no longer fit are left out. */
export function tagsLine(tags: readonly string[], maxChars = YOUTUBE_TAGS_MAX_CHARS): string {
  const taken = new Map<string, string>();
  let length = 0;
  for (const tag of tags) {
    const clean = tag
      .replaceAll('#', '')
      .replace(/[,<>\s]+/g, ' ')
      .trim();
    const key = clean.toLowerCase();
    if (clean === '' || taken.has(key)) continue;
    length += clean.length + (taken.size > 0 ? 1 : 0);
    if (length > maxChars) break;
    taken.set(key, clean);
  }
  return [...taken.values()].join(',');
}
