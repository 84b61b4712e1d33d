// What YouTube is documented to refuse, and with which reason.

/** Null for what is taken. */
type Reason = string | null;

const MAX_THUMBNAIL_BYTES = 2 * 1024 ** 2;
const PICTURE_STARTS = { 'image/jpeg': 'ffd8', 'image/png': '89504e47' };
/** A language, perhaps with a script and a region. */
const LANGUAGE = /^[a-z]{2,3}(-[A-Z][a-z]{3})?(-([A-Z]{2}|\d{3}))?$/;

export interface VideoSnippet {
  readonly title: string;
  readonly description: string;
  readonly tags: readonly string[];
  readonly categoryId: string;
}

export function videoFault({ title, description, tags, categoryId }: VideoSnippet): Reason {
  if (title.trim() === '' || [...title].length > 100 || /[<>]/.test(title)) return 'invalidTitle';
  if (Buffer.byteLength(description) > 5000 || /[<>]/.test(description)) return 'invalidDescription';
  // Commas count, and so do the quotation marks around a tag with a blank.
  const counted = tags.map((tag) => (/ /.test(tag) ? `"${tag}"` : tag)).join(',');
  if (counted.length > 500 || /[<>]/.test(counted)) return 'invalidTags';
  return /^\d+$/.test(categoryId) ? null : 'invalidCategoryId';
}

/** All pieces but the last are whole multiples of 256 KiB. */
export function isPieceSize(first: number, last: number, total: number): boolean {
  return last === total - 1 || (last + 1 - first) % (256 * 1024) === 0;
}

export function captionsFault(snippet: { language?: string; name?: string }, text: string): Reason {
  const { language = '', name = '' } = snippet;
  if (text.trim() === '') return 'contentRequired';
  return LANGUAGE.test(language) && name.length <= 150 ? null : 'invalidMetadata';
}

export function thumbnailFault(type: string | undefined, picture: Buffer): Reason {
  if (picture.length === 0) return 'mediaBodyRequired';
  const start = PICTURE_STARTS[type as keyof typeof PICTURE_STARTS];
  const isPicture = start !== undefined && picture.toString('hex', 0, 4).startsWith(start);
  return isPicture && picture.length <= MAX_THUMBNAIL_BYTES ? null : 'invalidImage';
}
