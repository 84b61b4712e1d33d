// Making room on a track: whatever reaches into a stretch of time is trimmed, cut in two or removed.

import { newId } from '#shared/ids';
import { ClipIndex } from '#shared/project/clipIndex';
import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { clipsNear } from './clipsNear';
import { cutClip } from './splitOps';

export function clearRange(
  project: Project,
  trackId: string,
  startSec: number,
  endSec: number,
  excludeIds: readonly string[] = [],
): void {
  const excluded = new Set(excludeIds);
  const onTrack = project.clips.filter((clip) => clip.trackId === trackId && !excluded.has(clip.id));
  const { covered, pieces } = clearFrom(onTrack, startSec, endSec);
  if (covered.size > 0) project.clips = project.clips.filter((clip) => !covered.has(clip));
  project.clips.push(...pieces);
}

/** Clears the places of all these clips, which are left alone themselves. */
export function clearUnder(project: Project, clips: readonly Clip[]): void {
  const spared = new Set(clips);
  const index = new ClipIndex({ ...project, clips: project.clips.filter((clip) => !spared.has(clip)) });
  /** What is left of each clip that was cleared from: all of it lies where the index found the clip. */
  const remains = new Map<Clip, readonly Clip[]>();
  const gone = new Set<Clip>();
  const made: Clip[] = [];
  for (const above of clips) {
    const startSec = above.timelineStartSec;
    const endSec = clipEndSec(above);
    for (const clip of clipsNear(index, [above.trackId], startSec, endSec)) {
      const parts = remains.get(clip) ?? [clip];
      const { covered, pieces } = clearFrom(parts, startSec, endSec);
      remains.set(clip, [...parts.filter((part) => !covered.has(part)), ...pieces]);
      for (const part of covered) gone.add(part);
      made.push(...pieces);
    }
  }
  project.clips = [...project.clips, ...made].filter((clip) => !gone.has(clip));
}

interface Cleared {
  /** The clips of which nothing is left. */
  covered: ReadonlySet<Clip>;
  /** The new clips right of the range. */
  pieces: readonly Clip[];
}

function clearFrom(clips: readonly Clip[], startSec: number, endSec: number): Cleared {
  const covered = new Set<Clip>();
  const pieces: Clip[] = [];
  for (const clip of clips) {
    const clipStart = clip.timelineStartSec;
    const clipEnd = clipEndSec(clip);
    if (clipEnd <= startSec + TIME_EPS || clipStart >= endSec - TIME_EPS) continue;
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
  return { covered, pieces };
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
