// Free names: an export never replaces a file that is there already.

import { splitExt } from './paths';

/** How many numbers are tried before the clock gives one. */
const MAX_TRIES = 100_000;

/** The path itself, or the next one with a number, such that none of its related paths exists. */
export function nextFreePath(
  path: string,
  exists: (path: string) => boolean,
  related: (path: string) => readonly string[] = (path) => [path],
): string {
  const isFree = (path: string) => !related(path).some(exists);
  if (isFree(path)) return path;
  const { number } = splitNumber(splitExt(path).base);
  for (let next = number + 1; next <= number + MAX_TRIES; next++) {
    const candidate = withNumber(path, next);
    if (isFree(candidate)) return candidate;
  }
  return withNumber(path, Date.now());
}

/** The number of an earlier export is replaced, one that is part of the name stays: talk-1.mp4, shot3-1.mp4. */
export function withNumber(path: string, number: number): string {
  const { base, ext } = splitExt(path);
  return `${splitNumber(base).stem}-${number}${ext}`;
}

function splitNumber(base: string): { stem: string; number: number } {
  const [, stem, digits] = /^(.*[^/\\])-(\d+)$/s.exec(base) ?? [];
  return stem === undefined ? { stem: base, number: 0 } : { stem, number: Number(digits) };
}
