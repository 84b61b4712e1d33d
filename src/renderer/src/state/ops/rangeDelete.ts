// Cutting a stretch of time out of the edit and shutting the gap.

import type { TimeRange } from '#shared/project/time';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import type { ProjectStore } from '../projectStore';
import { clipsCrossing, splitClipsAt } from './splitOps';

export interface RangeDeleteResult {
  /** Clips taken out, cut pieces included. */
  removed: number;
  /** Clips moved left. */
  shifted: number;
  widthSec: number;
}

/** Works on the given tracks or on all, but never on locked ones. The two times may come in either order. */
export function deleteTimeRange(
  project: Project,
  fromSec: number,
  toSec: number,
  trackIds: ReadonlySet<string> | null = null,
): RangeDeleteResult {
  const startSec = Math.min(fromSec, toSec);
  const endSec = Math.max(fromSec, toSec);
  const widthSec = endSec - startSec;
  if (widthSec <= TIME_EPS) return { removed: 0, shifted: 0, widthSec: 0 };

  const open = project.tracks.filter(({ id, locked }) => !locked && (trackIds?.has(id) ?? true));
  const openIds = new Set(open.map(({ id }) => id));
  const takesPart = (clip: Clip) => openIds.has(clip.trackId);
  for (const sec of [startSec, endSec]) {
    const crossing = clipsCrossing(project, sec).filter(takesPart);
    splitClipsAt(
      project,
      crossing.map(({ id }) => id),
      sec,
    );
  }

  const isInside = (clip: Clip) =>
    takesPart(clip) && clip.timelineStartSec >= startSec - TIME_EPS && clipEndSec(clip) <= endSec + TIME_EPS;
  const kept = project.clips.filter((clip) => !isInside(clip));
  const removed = project.clips.length - kept.length;
  project.clips = kept;

  const later = kept.filter((clip) => takesPart(clip) && clip.timelineStartSec >= endSec - TIME_EPS);
  for (const clip of later) clip.timelineStartSec = Math.max(0, clip.timelineStartSec - widthSec);
  return { removed, shifted: later.length, widthSec };
}

/** Whether a clip on an unlocked track lies in the range or after it. */
export function anythingToChange({ project }: ProjectStore, { startSec }: TimeRange): boolean {
  const open = new Set(project.tracks.filter(({ locked }) => !locked).map(({ id }) => id));
  return project.clips.some((clip) => open.has(clip.trackId) && clipEndSec(clip) > startSec + TIME_EPS);
}

/** Deletes the range on every unlocked track as one undo step; null when there is nothing to change. */
export function deleteFlaggedArea(store: ProjectStore, range: TimeRange): RangeDeleteResult | null {
  if (!anythingToChange(store, range)) return null;
  store.checkpoint();
  const result = deleteTimeRange(store.project, range.startSec, range.endSec);
  store.dropVanishedClips();
  store.playheadSec = store.snapToFrame(range.startSec);
  store.notify();
  return result;
}

/** Where a time lands once the range is gone. */
export function ghostAfterRangeDelete(sec: number, startSec: number, endSec: number): number {
  if (sec >= endSec) return sec - (endSec - startSec);
  return Math.min(sec, startSec);
}
