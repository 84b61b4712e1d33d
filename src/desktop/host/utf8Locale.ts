import { spawnSync } from 'node:child_process';

/**
 * For programs that would garble, refuse or ignore names with letters beyond ASCII: they do so in a locale without
 * these, and when a single part of the user's locale is not installed. The language that they show stays the user's.
 */
export function utf8Locale(): NodeJS.ProcessEnv {
  if (process.platform !== 'linux') return {};
  const { stdout, stderr } = spawnSync('locale', { encoding: 'utf8' });
  if (!stderr && /^LC_CTYPE=.*utf-?8/im.test(stdout ?? '')) return {};
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  return { LC_ALL: 'C.UTF-8', LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG };
}
