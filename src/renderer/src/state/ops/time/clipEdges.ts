import { ownTimeOf } from '#shared/compose/ownTime';
import { assetOf } from '#shared/project/clips';
import { clipEndSec, fileAfterSec, timelineTimeAt } from '#shared/speed/clipTime';
import { hasSpeedRamp, type Paced, sourceOffsetAt, timelineOffsetFor } from '#shared/speed/speedRamp';
import type { Clip, Project } from '#shared/types/project';
import { shiftEventsForStart } from '../clips/eventFrames';
import { keepPlace } from '../clips/fields';

// Moving one edge of a clip while its picture and its events stay where they are on the timeline. Events that the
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

/** What the clip plays as its partner starts, told from a moment that both play: their speeds may differ. */
export function inPointBeside(clip: Clip, partner: Clip): number {
  const sec = Math.max(clip.timelineStartSec, partner.timelineStartSec);
  return partner.sourceInSec + inPointFor(clip, sec) - inPointFor(partner, sec);
}

/** Where the clip would start with another in point. */
export function startFor(clip: Clip, inSec: number): number {
  const laterSec = inSec - clip.sourceInSec;
  if (laterSec >= 0) return timelineTimeAt(clip, inSec);
  const earlierSec = Math.max(0, ...clip.events.map(({ atSec }) => -atSec));
  const paced = pacedFrom(clip, earlierSec);
  const fromSec = clip.timelineStartSec - earlierSec;
  return fromSec + timelineOffsetFor(paced, sourceOffsetAt(paced, earlierSec) + laterSec);
}

/** A still has no frames to keep in place: it starts anew and keeps its end. */
export function moveClipStart(clip: Clip, startSec: number, isStill = false): void {
  const oldStartSec = clip.timelineStartSec;
  const endSec = clipEndSec(clip);
  const ownTime = clip.cutAway && ownTimeOf(clip);
  const inSec = isStill ? 0 : Math.max(0, inPointFor(clip, startSec));
  clip.timelineStartSec = startSec;
  shiftEventsForStart(clip, oldStartSec);
  clip.sourceInSec = inSec;
  if (isStill) clip.sourceOutSec = sourceOffsetAt(clip, endSec - startSec);
  if (ownTime) keepPlace(clip, ownTime);
}

export function moveClipEnd(clip: Clip, endSec: number): void {
  const ownTime = clip.cutAway && ownTimeOf(clip);
  clip.sourceOutSec = clip.sourceInSec + sourceOffsetAt(clip, endSec - clip.timelineStartSec);
  if (ownTime) keepPlace(clip, ownTime);
}

/** Timeline seconds of the clip's file that lie before its in point or after its out point. */
export function fileReach(project: Project, clip: Clip, side: 'before' | 'after'): number {
  const asset = assetOf(project, clip);
  if (!asset || asset.kind === 'image') return Number.POSITIVE_INFINITY;
  if (side === 'before') return Math.max(0, clip.sourceInSec / clip.speed);
  return fileAfterSec(clip, asset.durationSec);
}
