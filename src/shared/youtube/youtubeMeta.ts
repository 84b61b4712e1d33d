import { GOOGLE_HOSTS } from '../google/hosts';
import { COMMA, tagsLine } from '../publish/tagsLine';
import { DESCRIPTION_MAX_BYTES, type PublishJob, TITLE_MAX } from '../types/youtube';

// What YouTube takes as title, description and tags. It refuses angle brackets and anything too long.

function noBrackets(text: string): string {
  return text.replaceAll('<', '(').replaceAll('>', ')');
}

function cleanTitle(title: string): string {
  const line = noBrackets(title).replace(/\s+/g, ' ').trim();
  return startOf(line, TITLE_MAX, (letter) => [...letter].length);
}

function cleanDescription(description: string): string {
  const text = noBrackets(description).replaceAll('\r\n', '\n').trim();
  return startOf(text, DESCRIPTION_MAX_BYTES, utf8Length);
}

/** As much of a text as fits. Accents, and whatever else makes one letter or emoji, stay together. */
function startOf(text: string, max: number, lengthOf: (letter: string) => number): string {
  let length = 0;
  for (const { segment, index } of new Intl.Segmenter().segment(text)) {
    length += lengthOf(segment);
    if (length > max) return text.slice(0, index).trimEnd();
  }
  return text;
}

/** How many bytes a text takes in UTF-8. */
export function utf8Length(text: string): number {
  let bytes = 0;
  for (const character of text) {
    const code = character.codePointAt(0) ?? 0;
    bytes += code < 0x80 ? 1 : code < 0x800 ? 2 : code < 0x10000 ? 3 : 4;
  }
  return bytes;
}

function cleanTags(tags: readonly string[]): string[] {
  return tagsLine(tags).split(',').filter(Boolean);
}

/** What YouTube is told of a video. Every upload is private: the user makes it public there. */
export function videoResource({ title, description, tags, categoryId, madeForKids }: PublishJob) {
  return {
    snippet: {
      title: cleanTitle(title),
      description: cleanDescription(description),
      tags: cleanTags(tags),
      categoryId,
    },
    status: { privacyStatus: 'private', selfDeclaredMadeForKids: madeForKids, embeddable: true },
  };
}

/** The title ideas of a file, one a line. */
export function parseHooks(text: string): string[] {
  return partsOf(text, /\r?\n/);
}

export function parseTags(text: string): string[] {
  return partsOf(text, COMMA);
}

/** The video's edit page. */
export function studioUrl(videoId: string): string {
  return `https://${GOOGLE_HOSTS.studio}/video/${encodeURIComponent(videoId)}/edit`;
}

function partsOf(text: string, separator: string | RegExp): string[] {
  return text
    .split(separator)
    .map((part) => part.trim())
    .filter(Boolean);
}
