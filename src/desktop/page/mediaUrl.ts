import { MEDIA_PATH } from '../wire/messages';

/** Where the page finds one of the user's files. A query may follow, to load it anew after its content changed. */
export function toMediaUrl(absolutePath: string): string {
  return `${MEDIA_PATH}${encodeURIComponent(absolutePath)}`;
}
