import { createHash } from 'node:crypto';
import { stat } from 'node:fs/promises';
import { askDisk } from '#desktop/host/mediaDisks';
import { ffmpegRelease } from './programs';

/**
 * The name under which something that FFmpeg made from a file is kept: another once the file has changed, or for
 * another release of FFmpeg. `before` holds the cache's version and what shapes all its entries, `after` what shapes
 * this one. Fails when the file is missing.
 */
export async function cacheKey(path: string, before: string, after?: string): Promise<string> {
  const { size, mtimeMs } = await askDisk(path, () => stat(path));
  const parts = [before, await ffmpegRelease(), path, size, mtimeMs, ...(after === undefined ? [] : [after])];
  return createHash('sha1').update(parts.join('|')).digest('hex');
}
