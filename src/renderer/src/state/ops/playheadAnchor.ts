// Keeps the playhead on its frame while a delete closes gaps: it is held by a clip that stays.

import { clipContains, findClip } from '#shared/project/clips';
import { type Project, TIME_EPS } from '#shared/types/project';

export interface PlayheadAnchor {
  clipId: string;
  /** From the clip's start to the playhead; negative when the clip starts after it. */
  offsetSec: number;
}

/** The top clip that stays under the playhead, else the next one to start; none over a clip that goes. */
export function findPlayheadAnchor(
  project: Project,
  playheadSec: number,
  doomedIds: readonly string[],
): PlayheadAnchor | null {
  const doomed = new Set(doomedIds);
  const under = project.clips.filter((clip) => clipContains(clip, playheadSec));
  const survivors = under.filter(({ id }) => !doomed.has(id));
  for (const track of project.tracks) {
    const clip = survivors.find(({ trackId }) => trackId === track.id);
    if (clip) return { clipId: clip.id, offsetSec: playheadSec - clip.timelineStartSec };
  }
  if (under.length > 0) return null;
  let next: PlayheadAnchor | null = null;
  for (const { id, timelineStartSec } of project.clips) {
    const offsetSec = playheadSec - timelineStartSec;
    if (doomed.has(id) || offsetSec >= -TIME_EPS) continue;
    if (!next || offsetSec > next.offsetSec) next = { clipId: id, offsetSec };
  }
  return next;
}

export function anchoredPlayhead(project: Project, anchor: PlayheadAnchor | null): number | null {
  const clip = anchor && findClip(project, anchor.clipId);
  return clip ? Math.max(0, clip.timelineStartSec + anchor.offsetSec) : null;
}
