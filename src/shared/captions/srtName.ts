import { SRT_SUFFIX } from '#shared/types/captions';

/** The captions file that belongs to a media file. */
export function srtNameFor(mediaPath: string): string {
  return /\.srt$/i.test(mediaPath)
    ? ensureSrtSuffix(mediaPath)
    : mediaPath.replace(/\.[^./\\]+$/, '') + SRT_SUFFIX;
}

/** Video sites read the language from a captions file's name. */
export function ensureSrtSuffix(path: string): string {
  return path.replace(/(\.[a-z]{2}_[a-z]{2})?\.srt$/i, '') + SRT_SUFFIX;
}
