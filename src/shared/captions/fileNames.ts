const LANGUAGE = /\.([a-z]{2,3})_[a-z]{2}$/i;

/** The captions file that belongs to a media file. `language`: its code, such as "de"; English when nobody has told it. */
export function srtNameFor(mediaPath: string, language = ''): string {
  const stem = /\.srt$/i.test(mediaPath)
    ? withoutLanguage(mediaPath.slice(0, -'.srt'.length))
    : mediaPath.replace(/\.[^./\\]+$/, '');
  return stem + srtSuffix(language);
}

/** Video sites read the language from a captions file's name: "talk.de_DE.srt". */
export function srtSuffix(language: string): string {
  try {
    const { language: code, region } = new Intl.Locale(language || 'en').maximize();
    return region ? `.${code}_${region}.srt` : '.srt';
  } catch {
    // A project may hold any text as its language.
    return '.srt';
  }
}

/** The code of the language that a captions file's name tells; empty when it tells none. */
export function languageInName(path: string): string {
  return LANGUAGE.exec(path.replace(/\.srt$/i, ''))?.[1]?.toLowerCase() ?? '';
}

/** What the user has typed in place of an offered name: it keeps the language that it tells, else has that of the other. */
export function typedSrtName(typed: string, offered: string): string {
  const stem = typed.replace(/\.srt$/i, '');
  const language = LANGUAGE.exec(offered.replace(/\.srt$/i, ''))?.[0] ?? '';
  return `${stem}${LANGUAGE.test(stem) ? '' : language}.srt`;
}

/** The file with the words alone. */
export function ensureTxtSuffix(path: string): string {
  const bare = withoutLanguage(path.replace(/\.(?:srt|txt)$/i, ''));
  return `${bare.replace(/\.(?:mp4|mov|mkv|webm|m4a|mp3|wav)$/i, '')}.txt`;
}

/** "talk.en_US" is "talk". */
function withoutLanguage(stem: string): string {
  return stem.replace(LANGUAGE, '');
}
