import type { ClipIndex } from '#shared/project/clipIndex';
import type { Clip } from '#shared/types/project';

/** The clips of these tracks that touch a stretch of time, in the project's order, as of when the index was made. */
export function clipsNear(
  index: ClipIndex,
  trackIds: Iterable<string>,
  fromSec: number,
  toSec: number,
): Clip[] {
  return [...trackIds]
    .flatMap((trackId) => index.clipsBetween(trackId, fromSec, toSec))
    .sort((a, b) => a.order - b.order)
    .map(({ clip }) => clip);
}
