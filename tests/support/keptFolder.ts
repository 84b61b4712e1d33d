import { lstatSync, mkdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/**
 * A folder for what tests keep from run to run, some of it programs that they start. Each account has one of its own, but
 * the name can be foreseen, so another one could have laid it out.
 */
export function keptFolder(name: string): string {
  const folder = join(process.env.VELLOC_TESTS_KEPT ?? tmpdir(), `${name}-${process.getuid?.() ?? 'own'}`);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const { uid, mode } = lstatSync(folder);
  if (process.getuid && (uid !== process.getuid() || (mode & 0o022) !== 0)) {
    throw new Error(
      `Others can write in ${folder}. Remove it, or name another temporary folder with TMPDIR.`,
    );
  }
  return folder;
}
