import { clipEndSec } from '#shared/speed/clipTime';
import type { Clip } from '#shared/types/project';
import { moveClipEnd } from '../clipStart';
import type { TimeChange } from './timeChange';

/** How much shorter the change makes a clip that it doesn't cut. */
export function lengthLost(clip: Clip, time: TimeChange): number {
  const [startSec, endSec] = [clip.timelineStartSec, clipEndSec(clip)];
  return endSec - startSec - (time.timeAfter(endSec) - time.timeAfter(startSec));
}

/** Puts the ends of a still and its events where the change puts the moments that they lay on. */
export function retimeStill(clip: Clip, time: TimeChange): void {
  const startSec = time.timeAfter(clip.timelineStartSec);
  const endSec = time.timeAfter(clipEndSec(clip));
  for (const event of clip.events) {
    const eventSec = clip.timelineStartSec + event.atSec;
    const eventEndSec = time.timeAfter(eventSec + event.durSec);
    event.atSec = time.timeAfter(eventSec) - startSec;
    event.durSec = eventEndSec - startSec - event.atSec;
  }
  clip.timelineStartSec = startSec;
  moveClipEnd(clip, endSec);
}
