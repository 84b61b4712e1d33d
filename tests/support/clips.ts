import { resolve } from 'node:path';
import { keepFile } from '#main/files/keepFile';
import { runFfmpeg } from './ffmpeg';
import { keptFolder } from './keptFolder';
import { type ClipKind, type ClipWish, recipeFor } from './recipes';

const FOLDER = keptFolder('velloc-test-clips');
/** What recipes do to a file that FFmpeg has written. */
const LAST_STEPS = resolve(import.meta.dirname, 'turned.ts');
const USUAL: ClipWish = {
  seconds: 4,
  width: 320,
  height: 180,
  fps: 30,
  sound: 'beeps',
  soundStartSec: 0,
  firstFrame: 0,
};

/**
 * The path of a small clip, made at the first wish and shared by all tests after it: copy it before changing
 * it. Its pictures carry their frame number, which `frameNumbers` and `frameNumberOnScreen` read.
 */
export async function clip(kind: ClipKind, wishes: Partial<ClipWish> = {}): Promise<string> {
  const recipe = recipeFor(kind);
  const wish = { ...USUAL, ...recipe.usual, ...wishes };
  const piece = recipe.repeatsAfterSec ?? Infinity;
  const source =
    wish.seconds > piece
      ? ['-stream_loop', '-1', '-i', await clip(kind, { ...wishes, seconds: piece }), '-c', 'copy']
      : recipe.args(wish);
  const said = [kind, ...Object.entries(wishes).map(([name, value]) => `${name}=${value}`)].join('-');
  const args = [...source, '-t', String(wish.seconds)];
  return await madeOnce(`${said}.${recipe.extension}`, args, (part) => recipe.finish?.(part, wish));
}

/** The path of the file that FFmpeg makes with these arguments. */
export function madeOnce(
  name: string,
  args: readonly string[],
  finish?: (part: string) => Promise<void> | undefined,
): Promise<string> {
  const making = { program: 'ffmpeg', options: args, sources: finish ? [LAST_STEPS] : [] };
  return keepFile(FOLDER, name, making, async (part) => {
    await runFfmpeg([...args, '-y', part]);
    await finish?.(part);
  });
}
