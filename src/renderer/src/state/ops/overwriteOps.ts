// Making room on a track: whatever reaches into a stretch of time is trimmed, cut in two or removed.

import { newId } from '#shared/ids';
import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { cutClip } from './splitOps';

export function clearRange(
  project: Project,
  trackId: string,
  startSec: number,
  endSec: number,
  excludeIds: readonly string[] = [],
): void {
  const covered = new Set<Clip>();
  const pieces: Clip[] = [];
  for (const clip of project.clips) {
    if (clip.trackId !== trackId) continue;
    const clipStart = clip.timelineStartSec;
    const clipEnd = clipEndSec(clip);
    if (clipEnd <= startSec + TIME_EPS || clipStart >= endSec - TIME_EPS) continue;
    if (excludeIds.includes(clip.id)) continue;
    const before = clipStart < startSec - TIME_EPS;
    const after = clipEnd > endSec + TIME_EPS;
    const sourceAtStart = sourceTimeAt(clip, startSec);
    if (after) {
      const { leftEvents, right } = cutClip(clip, endSec, (eventId) => idAfterCut(eventId, endSec));
      if (before) {
        // The fades stay at the clip's own start and end: what comes to lie between the pieces has plain cuts.
        if (right.transitionIn) right.transitionIn = null;
        if (clip.transitionOut) clip.transitionOut = null;
        pieces.push({ ...right, id: newId('clip'), linkGroupId: rightLinkFor(clip.linkGroupId, endSec) });
        clip.events = leftEvents;
      } else {
        Object.assign(clip, right);
      }
    }
    if (before) clip.sourceOutSec = sourceAtStart;
    else if (!after) covered.add(clip);
  }
  if (covered.size > 0) project.clips = project.clips.filter((clip) => !covered.has(clip));
  project.clips.push(...pieces);
}

/**
 * The link group of a piece right of a cleared range. Tracks are cleared one by one, so it is derived from the
 * old group: the pieces of a linked pair find each other again.
 */
export function rightLinkFor(linkGroupId: string | null, cutSec: number): string | null {
  return linkGroupId === null ? null : idAfterCut(linkGroupId, cutSec);
}

function idAfterCut(id: string, cutSec: number): string {
  return `${id}~${Math.round(cutSec * 10000)}`;
}
