import type { Project } from '../types/project';
import { timelineCaptionRefs } from './timelineCaptions';

/** The code of the language in which most of the edit's captions are. Those whose language nobody has told are English. */
export function editLanguage(project: Project): string {
  const languages = new Map(project.assets.map(({ id, captionsLanguage }) => [id, captionsLanguage]));
  const counts = new Map<string, number>();
  for (const { assetId, cue } of timelineCaptionRefs(project)) {
    const language = (assetId === null ? project.captionsLanguage : languages.get(assetId)) || 'en';
    counts.set(language, (counts.get(language) ?? 0) + cue.text.length);
  }
  const [most] = [...counts].sort(([, a], [, b]) => b - a);
  return most?.[0] ?? 'en';
}
