import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runFfmpeg } from './ffmpeg';
import { type ClipKind, type ClipWish, recipeFor } from './recipes';

const FOLDER = join(tmpdir(), 'velloc-test-clips');
const USUAL: ClipWish = {
  seconds: 4,
  width: 320,
  height: 180,
  fps: 30,
  sound: 'beeps',
  soundStartSec: 0,
  firstFrame: 0,
};

const inTheMaking = new Map<string, Promise<string>>();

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
  const args = [...source, '-t', String(wish.seconds)];

  const name = `${nameFor(kind, wishes, args)}.${recipe.extension}`;
  return await madeOnce(name, args, async (part) => await recipe.finish?.(part, wish));
}

/** The path of the file that FFmpeg makes with these arguments; another name stands for other arguments. */
export function madeOnce(
  name: string,
  args: readonly string[],
  finish: (part: string) => Promise<void> = async () => {},
): Promise<string> {
  const path = join(FOLDER, name);
  const made = inTheMaking.get(path) ?? make(path, args, finish);
  inTheMaking.set(path, made);
  return made;
}

/** Says what was wished, and changes with the recipe. */
function nameFor(kind: ClipKind, wishes: Partial<ClipWish>, args: readonly string[]): string {
  return [kind, ...Object.entries(wishes).map(([name, value]) => `${name}=${value}`), stampOf(args)].join(
    '-',
  );
}

export function stampOf(args: readonly string[]): string {
  return createHash('sha256').update(args.join(' ')).digest('hex').slice(0, 8);
}

/** Written under another name first: tests that run at the same time never see half a file. */
async function make(
  path: string,
  args: readonly string[],
  finish: (part: string) => Promise<void>,
): Promise<string> {
  if (existsSync(path)) return path;
  await mkdir(FOLDER, { recursive: true });
  const part = join(FOLDER, `part-${process.pid}-${path.slice(FOLDER.length + 1)}`);
  try {
    await runFfmpeg([...args, '-y', part]);
    await finish(part);
    await rename(part, path);
  } finally {
    await rm(part, { force: true });
  }
  return path;
}
