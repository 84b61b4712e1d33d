import { lstat, symlink } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { hold } from '#desktop/host/handles';
import { inPlainWords } from '../files/partFile';
import { runProgram } from '../process/runProgram';

/**
 * Has a new file or folder filled by a path that leads to it alone. An export may go where others write, too: they could
 * put a link in the place of what FFmpeg is about to open, and it would write over a film of the user's. The path lies in
 * `folder`, which only the user enters. Other systems than Linux have none that goes by more than names.
 */
export async function bySteadyPath(
  part: string,
  folder: string,
  fill: (path: string) => Promise<void>,
): Promise<void> {
  if (process.platform !== 'linux') return await fill(part);
  await using held = await hold(part);
  const path = join(folder, `out${extname(part)}`);
  const isSteady = await symlink(`/proc/${process.pid}/fd/${held.fd}`, path).then(
    () => isOpenToPrograms(path),
    // Not every disk takes links, and the temporary folder may lie on any.
    () => false,
  );
  if (!isSteady) return await fill(part);
  await fill(path).catch((error) => {
    throw inPlainWords(error, path, part);
  });
  if ((await lstat(part)).isSymbolicLink()) throw new Error('Somebody has put a link in its place.');
}

/** Where Node.js has been given rights of its own, as to serve web pages, the system hides its open files from others. */
function isOpenToPrograms(path: string): Promise<boolean> {
  return runProgram('test', ['-w', path]).then(
    ({ exitCode }) => exitCode === 0,
    () => false,
  );
}
