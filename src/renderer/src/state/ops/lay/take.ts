// The recordings of one take, laid over each other.

import { frameSec } from '#shared/project/time';
import type { MediaAsset } from '#shared/types/project';
import type { ProjectStore } from '../../projectStore';
import { firstCutBeside } from '../clips/cutPoints';
import { insertAsset } from './insert';

/** Sources stop no further apart. What ends sooner was cut off, or is a screen at rest, which may give no pictures. */
const MOST_APART_SEC = 1;

interface Recording {
  readonly asset: MediaAsset | null;
  /** Why it ended before its take did. */
  readonly problem: string | null;
}

/**
 * Lays each recording as an undo step. All begin at the first cut there, so that no track has a gap before them, and end
 * with the shortest that is whole. `delaySec`: how much later their sounds are than the edit that played meanwhile.
 */
export function layTake(
  store: ProjectStore,
  recordings: readonly Recording[],
  wantedSec: number,
  delaySec: number,
): void {
  const longestSec = Math.max(...recordings.map(({ asset }) => asset?.durationSec ?? 0));
  const wholeSec = recordings
    .flatMap(({ asset, problem }) => (problem === null && asset?.durationSec) || [])
    .filter((sec) => longestSec - sec < MOST_APART_SEC);
  const atSec = store.snapToFrame(wantedSec);
  const cutSec = firstCutBeside(store.project, atSec);
  for (const { asset } of recordings) {
    if (!asset || !store.getAsset(asset.id)) continue;
    const durationSec = Math.min(asset.durationSec, ...wholeSec);
    const isTooShort = durationSec - delaySec < frameSec(store.project.canvas.fps);
    const beginning = { sourceInSec: isTooShort ? 0 : delaySec, cutSec };
    const isLaid = store.edit(() => {
      const made = insertAsset(store.project, { ...asset, durationSec }, atSec, null, beginning);
      if (made.length > 0) store.changeView({ selectedClipIds: made });
      return made.length > 0;
    });
    if (isLaid) store.onClipArrived(store.selectedClipIds[0]);
  }
}
