import type { Stats } from 'node:fs';
import { setTimeout } from 'node:timers/promises';
import { statsInTime } from '#desktop/host/mediaDisks';
import type { MediaNow } from '#shared/types/media';
import { restMs } from '../files/replaced';
import { probeMedia } from './probe';

/** Another mark stands for other content. */
export function contentMark({ size, mtimeMs }: Stats): string {
  return `${size}-${mtimeMs}`;
}

/**
 * What has become of a file. Unless it has the known mark it is also read, once it has rested for a moment; without one
 * only its mark is wanted. Fails when its disk does not answer.
 */
export async function mediaNow(path: string, knownMark: string | null): Promise<MediaNow> {
  let stats = await requireAnswer(path);
  if (stats && knownMark !== null && contentMark(stats) !== knownMark) {
    await setTimeout(restMs(stats), undefined, { ref: false });
    stats = await requireAnswer(path);
  }
  if (!stats) return { mark: null, isBeingWritten: false, probe: null };
  const mark = contentMark(stats);
  const isBeingWritten = restMs(stats) > 0;
  const isRead = knownMark !== null && mark !== knownMark && !isBeingWritten;
  return { mark, isBeingWritten, probe: isRead ? await probeMedia(path).catch(() => null) : null };
}

async function requireAnswer(path: string): Promise<Stats | null> {
  const stats = await statsInTime(path);
  if (stats === 'asleep') throw new Error(`The disk of ${path} does not answer.`);
  return stats?.isFile() ? stats : null;
}
