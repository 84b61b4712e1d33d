/** The formats of sound that can be written, by the endings of their files. */
export const AUDIO_FORMATS = {
  mp3: { name: 'MP3 audio', codec: ['-c:a', 'libmp3lame', '-b:a', '192k'] },
  wav: { name: 'WAV audio', codec: ['-c:a', 'pcm_s16le'] },
  m4a: { name: 'M4A audio', codec: ['-c:a', 'aac', '-b:a', '192k', '-movflags', '+faststart'] },
} as const;

export function audioFormatOf(path: string): keyof typeof AUDIO_FORMATS {
  const ending = path.split('.').at(-1)?.toLowerCase() ?? '';
  return Object.hasOwn(AUDIO_FORMATS, ending) ? (ending as keyof typeof AUDIO_FORMATS) : 'mp3';
}
