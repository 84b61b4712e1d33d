import { hasSpeedRamp, type Paced, sourceOffsetAt, timelineOffsetFor } from '#shared/speed/speedRamp';
import type { Clip } from '#shared/types/project';
import { shiftEventsForStart } from './eventFrames';

// Moving a clip's start while its picture and its events stay where they are on the timeline. Events that the
// start passes wait before it, and count again as soon as it is pulled back over them.

/** How the clip runs from a start that lies this much earlier. */
function pacedFrom(clip: Paced, earlierSec: number): Paced {
  const events = clip.events.map((event) => ({ ...event, atSec: event.atSec + earlierSec }));
  return { speed: clip.speed, events };
}

/** The in point with which the clip can start at another time; below 0 when its file doesn't reach back there. */
export function inPointFor(clip: Clip, startSec: number): number {
  const laterSec = startSec - clip.timelineStartSec;
  if (laterSec >= 0 || !hasSpeedRamp(clip)) return clip.sourceInSec + sourceOffsetAt(clip, laterSec);
  return clip.sourceInSec - sourceOffsetAt(pacedFrom(clip, -laterSec), -laterSec);
}

/** Where the clip would start if it played its file from the beginning. */
export function fileStartSec(clip: Clip): number {
  const earlierSec = Math.max(0, ...clip.events.map(({ atSec }) => -atSec));
  const paced = pacedFrom(clip, earlierSec);
  const fileSec = sourceOffsetAt(paced, earlierSec) - clip.sourceInSec;
  return clip.timelineStartSec - earlierSec + timelineOffsetFor(paced, fileSec);
}

export function moveClipStart(clip: Clip, startSec: number): void {
  const oldStartSec = clip.timelineStartSec;
  clip.sourceInSec = Math.max(0, inPointFor(clip, startSec));
  clip.timelineStartSec = startSec;
  shiftEventsForStart(clip, oldStartSec);
}
