import { SRT_SUFFIX } from '../types/captions';

/** The captions file that belongs to a media file. */
export function srtNameFor(mediaPath: string): string {
  return /\.srt$/i.test(mediaPath)
    ? ensureSrtSuffix(mediaPath)
    : mediaPath.replace(/\.[^./\\]+$/, '') + SRT_SUFFIX;
}

/** Video sites read the language from a captions file's name. */
export function ensureSrtSuffix(path: string): string {
  return withoutLanguage(path.replace(/\.srt$/i, '')) + SRT_SUFFIX;
}

/** The file with the words alone. */
export function ensureTxtSuffix(path: string): string {
  const bare = withoutLanguage(path.replace(/\.(?:srt|txt)$/i, ''));
  return `${bare.replace(/\.(?:mp4|mov|mkv|webm|m4a|mp3|wav)$/i, '')}.txt`;
}

/** "talk.en_US" is "talk". */
function withoutLanguage(stem: string): string {
  return stem.replace(/\.[a-z]{2}_[a-z]{2}$/i, '');
}
