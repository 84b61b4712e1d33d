import { toMediaUrl } from '#desktop/page/mediaUrl';
import type { MediaAsset } from '#shared/types/project';
import { playableCopyOf } from './playableCopies';

/** Where players find a file, or its preview copy when there is one. */
export function playableUrl(path: string): string {
  return toMediaUrl(playableCopyOf(path) ?? path);
}

/** What pictures of an asset are loaded from; another address whenever the program made its file anew. */
export function mediaSrc({ path, version }: Pick<MediaAsset, 'path' | 'version'>): string {
  return playableUrl(path) + (version === undefined ? '' : `?v=${version}`);
}
