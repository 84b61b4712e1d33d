/*
 * Reads the texts that belong to a video, side by side and not in turn, and shapes them for a
 * publish; a missing one leaves its part empty and doesn't stop the others.
 */
import { srtNameFor } from '#shared/captions/fileNames';
import { publishPaths } from '#shared/publish/publishPaths';
import type { PublishFiles } from '#shared/types/youtube';
import { parseHooks, parseTags } from '#shared/youtube/youtubeMeta';
import { readTextFile } from '../files/textFile';

/** What lies beside a video for publishing it. A file that can't be read counts as empty. */
export async function readPublishFiles(videoPath: string, captionsLanguage: string): Promise<PublishFiles> {
  const { youtube, hooks, tags } = publishPaths(videoPath);
  const captionsPath = srtNameFor(videoPath, captionsLanguage);
  const texts = [youtube, hooks, tags, captionsPath].map((path) => readTextFile(path).catch(() => null));
  const [description, titles, tagsText, captions] = await Promise.all(texts);
  // Only a failed read drops the captions path: a captions file with nothing in it still counts.
  return {
    description: description?.trim() ?? '',
    hooks: parseHooks(titles ?? ''),
    tags: parseTags(tagsText ?? ''),
    captionsPath: captions === null ? null : captionsPath,
  };
}
