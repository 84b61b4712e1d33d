import { fileNameOf, splitExt } from '../paths';
import { type PublishOutcome, type PublishProgress, TITLE_MAX } from '../types/youtube';
import { sentences } from '../words';

// What the publish dialog offers and says.

/** The first title idea that fits, else the video's name in words. */
export function defaultTitle(hooks: readonly string[], videoPath: string): string {
  return hooks.find(({ length }) => length <= TITLE_MAX) ?? stem(videoPath).replace(/[-_]+/g, ' ');
}

/** A file's name without its ending. */
export function stem(path: string): string {
  return splitExt(fileNameOf(path)).base;
}

export function mb(bytes: number): string {
  return `${(bytes / 1024 ** 2).toFixed(1)} MB`;
}

export function progressWords({ phase, sentBytes, totalBytes }: PublishProgress): string {
  switch (phase) {
    case 'video':
      return totalBytes > 0 ? `Uploading: ${mb(sentBytes)} of ${mb(totalBytes)}` : 'Starting the upload...';
    case 'captions':
      return 'Adding the captions...';
    case 'processing':
      return 'YouTube is processing the video (the thumbnail waits for it)...';
    case 'thumbnail':
      return 'Setting the thumbnail...';
  }
}

/** `channel` is its title, which may be empty. */
export function outcomeWords({ status, videoId, notes, message }: PublishOutcome, channel: string): string {
  if (status === 'done') {
    const place = channel ? ` on ${channel}` : '';
    return sentences(`Uploaded as Private${place}. Check it and make it public in YouTube Studio.`, ...notes);
  }
  if (status === 'failed') return sentences(`Not uploaded: ${message ?? 'unknown error'}`, ...notes);
  return videoId === null ? 'Cancelled. Nothing was uploaded.' : sentences('Stopped.', ...notes);
}
