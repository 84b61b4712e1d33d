// The recordings of one take, laid over each other.

import { frameSec } from '#shared/project/time';
import type { Clip, MediaAsset } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import { insertAsset } from './insert';

/** Sources stop no further apart. What ends sooner was cut off, or is a screen at rest, which may give no pictures. */
const MOST_APART_SEC = 1;

interface Recording {
  readonly asset: MediaAsset | null;
  /** Why it ended before its take did. */
  readonly problem: string | null;
}

/**
 * All begin where the first one does, and end with the shortest that is whole; each is an undo step. `delaySec`: how
 * much later their sounds are than the edit that played meanwhile.
 */
export function layTake(
  store: ProjectStore,
  recordings: readonly Recording[],
  startSec: number,
  delaySec: number,
): void {
  const longestSec = Math.max(...recordings.map(({ asset }) => asset?.durationSec ?? 0));
  const wholeSec = recordings
    .flatMap(({ asset, problem }) => (problem === null && asset?.durationSec) || [])
    .filter((sec) => longestSec - sec < MOST_APART_SEC);
  let first: Clip | undefined;
  for (const { asset } of recordings) {
    if (!asset || !store.getAsset(asset.id)) continue;
    const durationSec = Math.min(asset.durationSec, ...wholeSec);
    const isTooShort = durationSec - delaySec < frameSec(store.project.canvas.fps);
    const beginning = { sourceInSec: isTooShort ? 0 : delaySec, isExact: first !== undefined };
    const atSec = first?.timelineStartSec ?? store.snapToFrame(startSec);
    const isLaid = store.edit(() => {
      const made = insertAsset(store.project, { ...asset, durationSec }, atSec, null, beginning);
      if (made.length > 0) store.changeView({ selectedClipIds: made });
      return made.length > 0;
    });
    if (!isLaid) continue;
    first ??= store.selectedClips()[0];
    store.onClipArrived(store.selectedClipIds[0]);
  }
}
