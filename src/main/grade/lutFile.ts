import { open } from 'node:fs/promises';
import { type CubeReading, parseCube } from '#shared/grade/cubeLut';

const MAX_BYTES = 40 * 1024 * 1024;

/** Fails with the file system's own error, or when the file is too large for a look. */
export async function readCubeText(path: string): Promise<string> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    if (size > MAX_BYTES) throw new Error('the file is over 40 MB, too big for a .cube LUT');
    return (await file.readFile('utf8')).replace(/^\uFEFF/, '');
  } finally {
    await file.close();
  }
}

export async function readCubeLut(path: string): Promise<CubeReading> {
  try {
    return parseCube(await readCubeText(path));
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    return { ok: false, why: code === 'ENOENT' ? 'the file is not there any more' : message };
  }
}
