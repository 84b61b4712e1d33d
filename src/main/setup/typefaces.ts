import { spawnSync } from 'node:child_process';

/** One language for each group of letters that Linux keeps in typefaces of their own; the last one is emoji. */
const LANGUAGES = ['ja', 'hi', 'und-zsye'];

/** Whether words of all languages can be drawn. Only Linux comes without the typefaces for that. */
export function hasTypefaces(): boolean {
  if (process.platform !== 'linux') return true;
  const { stdout } = spawnSync('fc-list', ['--format', '%{lang}|'], { encoding: 'utf8' });
  const known = new Set(stdout?.split('|'));
  return LANGUAGES.every((language) => known.has(language));
}
