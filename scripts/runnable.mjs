import { accessSync, constants, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Fails for a folder on a disk that lets no programs run, as some servers have it for temporary files.
 * @param {string} folder
 */
export function requireRunnable(folder) {
  // Windows has no such disks, and a virus scanner may hold what is written here for a moment.
  if (process.platform === 'win32') return;
  const own = mkdtempSync(join(folder, 'runnable-'));
  const program = join(own, 'program');
  try {
    writeFileSync(program, '', { mode: 0o700 });
    accessSync(program, constants.X_OK);
  } catch (error) {
    if (/** @type {NodeJS.ErrnoException} */ (error).code !== 'EACCES') throw error;
    throw new Error(
      `No program may be run from the disk of ${folder}. Take a folder on another one; TMPDIR names that for temporary files.`,
    );
  } finally {
    rmSync(own, { recursive: true });
  }
}
