import { toMediaUrl } from '#desktop/page/mediaUrl';
import type { MediaAsset } from '#shared/types/project';
import { fileVersion } from '../state/fileChanges';
import { copyVersion, playableCopyOf } from './playableCopies';

/** Where players find a file, or its preview copy when there is one. */
export function playableUrl(path: string, isStored = false): string {
  const copy = playableCopyOf(path, isStored);
  return copy === undefined ? versionedUrl(path, fileVersion(path)) : versionedUrl(copy, copyVersion(copy));
}

/**
 * What pictures of an asset are loaded from; another address whenever the program made its file anew. Stored are the
 * colours that a camera's curve is made for.
 */
export function mediaSrc({ path, version }: Pick<MediaAsset, 'path' | 'version'>, isStored = false): string {
  if (version === undefined) return playableUrl(path, isStored);
  return versionedUrl(playableCopyOf(path, isStored) ?? path, version);
}

function versionedUrl(path: string, version: number | undefined): string {
  return toMediaUrl(path) + (version === undefined ? '' : `?v=${version}`);
}
