// What a clip plays of its file over its transition window.

import { clipDurationSec, fileAfterSec } from '../speed/clipTime';
import { layerRamp, sourceOffsetAt } from '../speed/speedRamp';
import type { FileStretch } from '../types/timing';
import type { HeardClip } from './seenAndHeard';

/** As much of the window as the file can fill; `fileDurSec` is infinite for one that begins again by itself. */
export function fileStretch(
  { clip, asset, window }: HeardClip,
  fileDurSec: number = asset.durationSec,
): FileStretch {
  const durSec = clipDurationSec(clip);
  const { timelineStartSec, sourceInSec, speed } = clip;
  const beforeSec = Math.min(timelineStartSec - window.startSec, sourceInSec / speed);
  const afterSec = Math.min(
    window.endSec - (timelineStartSec + durSec),
    fileDurSec === Infinity ? Infinity : fileAfterSec(clip, fileDurSec),
  );
  const sourceBeforeSec = beforeSec * speed;
  return {
    startSec: timelineStartSec - beforeSec,
    durSec: durSec + beforeSec + afterSec,
    sourceInSec: sourceInSec - sourceBeforeSec,
    sourceDurSec: sourceBeforeSec + sourceOffsetAt(clip, durSec + afterSec),
    speed,
    leadSec: beforeSec,
    ramp: layerRamp(clip, beforeSec),
  };
}
