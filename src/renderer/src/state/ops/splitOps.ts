// Cutting clips in two. A cut leaves nothing visible or audible changed: the right piece starts with every
// value as it was in effect at the cut, and its glides run on from there.

import { newId } from '#shared/ids';
import { clipStrictlyContains, findClips } from '#shared/project/clips';
import { isTrackLocked } from '#shared/project/tracks';
import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { type Clip, type ClipEvent, type Project, TIME_EPS } from '#shared/types/project';
import { copyOf } from '../copyOf';
import { expandLinked } from '../selection';
import { setClipField } from './clipFields';
import { docPatch, splitEvents } from './eventOps';

export interface CutClip {
  /** Source seconds at the cut. */
  sourceSec: number;
  leftEvents: ClipEvent[];
  /** The clip from the cut on, still with the clip's own id and link group. */
  right: Clip;
}

/**
 * Cuts a copy of the clip; the clip itself stays as it is. Linked partners must be given the same ids for the
 * events that the cut halves, since partners know each other's events by id.
 */
export function cutClip(clip: Clip, sec: number, rightEventId: (eventId: string) => string): CutClip {
  const split = splitEvents(clip, sec - clip.timelineStartSec, rightEventId);
  const sourceSec = sourceTimeAt(clip, sec);
  const right: Clip = {
    ...copyOf(clip),
    timelineStartSec: sec,
    sourceInSec: sourceSec,
    speed: split.rightSpeed,
    ...split.rightSound,
    transform: { ...clip.transform, ...split.rightBase, opacity: split.rightOpacity },
    events: split.right,
    ...docPatch(clip, split.rightParams),
  };
  return { sourceSec, leftEvents: split.left, right };
}

/** The clips on unlocked tracks that a cut at this time would split. */
export function clipsCrossing(project: Project, sec: number): Clip[] {
  const open = new Set(project.tracks.filter(({ locked }) => !locked).map(({ id }) => id));
  return project.clips.filter((clip) => open.has(clip.trackId) && clipStrictlyContains(clip, sec));
}

/** Cuts the clips and their linked partners; answers the ids of the right pieces. */
export function splitClipsAt(project: Project, clipIds: readonly string[], sec: number): string[] {
  const groups = freshIds('link');
  const events = freshIds('ev');
  const pieces: Clip[] = [];
  for (const clip of findClips(project, expandLinked(project, clipIds))) {
    if (isTrackLocked(project, clip.trackId) || !clipStrictlyContains(clip, sec)) continue;
    const { sourceSec, leftEvents, right } = cutClip(clip, sec, events);
    right.id = newId('clip');
    right.linkGroupId = clip.linkGroupId === null ? null : groups(clip.linkGroupId);
    setClipField(right, 'transitionIn', null);
    clip.events = leftEvents;
    setClipField(clip, 'transitionOut', null);
    clip.sourceOutSec = sourceSec;
    pieces.push(right);
  }
  project.clips.push(...pieces);
  return pieces.map(({ id }) => id);
}

/** Answers one new id for each old one, however often it is asked. */
export function freshIds(prefix: string): (oldId: string) => string {
  const known = new Map<string, string>();
  return (oldId) => {
    const id = known.get(oldId) ?? newId(prefix);
    known.set(oldId, id);
    return id;
  };
}

/** Moves the selection from each cut clip to its piece right of the cut. */
export function selectionAfterCut(
  project: Project,
  selected: readonly string[],
  created: readonly string[],
  sec: number,
): string[] {
  const clips = new Map(project.clips.map((clip) => [clip.id, clip]));
  const pieces = created.flatMap((id) => clips.get(id) ?? []);
  const moved = selected.map((id) => {
    const clip = clips.get(id);
    if (!clip || Math.abs(clipEndSec(clip) - sec) > TIME_EPS) return id;
    const piece = pieces.find(
      ({ trackId, timelineStartSec }) =>
        trackId === clip.trackId && Math.abs(timelineStartSec - sec) <= TIME_EPS,
    );
    return piece?.id ?? id;
  });
  return [...new Set(moved)];
}
