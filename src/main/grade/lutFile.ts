import { stat } from 'node:fs/promises';
import { askDisk } from '#desktop/host/mediaDisks';
import { type CubeReading, parseCube } from '#shared/grade/cubeLut';
import { readTextFile } from '../files/textFile';

const MAX_BYTES = 40 * 1024 * 1024;

/** Fails with the file system's own error, or when the file is too large for a look. */
export function readCubeText(path: string): Promise<string> {
  return askDisk(path, async () => {
    const { size } = await stat(path);
    if (size > MAX_BYTES) throw new Error('the file is over 40 MB, too big for a .cube LUT');
    return readTextFile(path);
  });
}

export async function readCubeLut(path: string): Promise<CubeReading> {
  try {
    return parseCube(await readCubeText(path));
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    return { ok: false, why: code === 'ENOENT' ? 'the file is not there any more' : message };
  }
}
