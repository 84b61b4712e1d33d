// Titles that roll, lights and moving stills play an animation of their own while their clip lasts. Whatever shows
// them asks here where in it they stand.

import { clipDurationSec } from '../speed/clipTime';
import type { Clip } from '../types/project';

/** When an animation plays, in timeline seconds, its parts included that a cut took away from the clip. */
export interface OwnTime {
  readonly startSec: number;
  readonly durSec: number;
}

export function ownTimeOf(clip: Clip): OwnTime {
  const { beforeSec = 0, afterSec = 0 } = clip.cutAway ?? {};
  return {
    startSec: clip.timelineStartSec - beforeSec,
    durSec: beforeSec + clipDurationSec(clip) + afterSec,
  };
}
