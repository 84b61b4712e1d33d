// Cutting clips in two. A cut leaves nothing visible or audible changed: the right piece starts with every
// value as it was in effect at the cut, and its glides run on from there.

import { traitsOf } from '#shared/compose/clipKinds';
import { ownTimeOf } from '#shared/compose/ownTime';
import { newId } from '#shared/ids';
import { assetOf, findClips, isStill } from '#shared/project/clips';
import { frameSec } from '#shared/project/time';
import { openTrackIds } from '#shared/project/tracks';
import { countBelow } from '#shared/sorted';
import { clipEndSec, sourceTimeAt } from '#shared/speed/clipTime';
import { type Clip, type Project, TIME_EPS } from '#shared/types/project';
import { copyOf } from '../../copyOf';
import { expandLinked } from '../../selection';
import { docPatch, splitEvents } from './eventValues';
import { keepPlace, setClipField } from './fields';
import { partLinksAt } from './links';

/** Nearer to an edge than a frame the clip is cut already: no piece is ever shorter. */
export function canCut(clip: Clip, sec: number, fps: number): boolean {
  const shortestSec = frameSec(fps) - TIME_EPS;
  return sec - clip.timelineStartSec >= shortestSec && clipEndSec(clip) - sec >= shortestSec;
}

/** The clips on unlocked tracks that a cut at this time would split. */
export function clipsCrossing(project: Project, sec: number): Clip[] {
  const open = openTrackIds(project);
  return project.clips.filter((clip) => open.has(clip.trackId) && canCut(clip, sec, project.canvas.fps));
}

/** Cuts the clips and their linked partners; answers the ids of the right pieces. */
export function splitClipsAt(project: Project, clipIds: readonly string[], sec: number): string[] {
  const open = openTrackIds(project);
  const clips = findClips(project, expandLinked(project, clipIds)).filter(({ trackId }) => open.has(trackId));
  const pieces = cutClips(project, clips, [sec]);
  const groups = new Set(pieces.map(({ linkGroupId }) => linkGroupId));
  partLinksAt([...clips.filter(({ linkGroupId }) => groups.has(linkGroupId)), ...pieces], [sec]);
  return pieces.map(({ id }) => id);
}

/** Cuts each clip at each of these times, given in order; answers the pieces right of the cuts, still linked. */
export function cutClips(project: Project, clips: readonly Clip[], secs: readonly number[]): Clip[] {
  const eventIds = freshIds('ev');
  const pieces = clips.flatMap((clip) => {
    const made: Clip[] = [];
    for (const sec of secs.slice(countBelow(secs, clip.timelineStartSec))) {
      const left = made.at(-1) ?? clip;
      if (sec >= clipEndSec(left)) break;
      if (!canCut(left, sec, project.canvas.fps)) continue;
      const ownTime = ownTimeOf(left);
      const right = cutOff(project, left, sec, eventIds);
      if (isStill(project, clip)) for (const piece of [left, right]) keepPlace(piece, ownTime);
      made.push(right);
    }
    return made;
  });
  project.clips.push(...pieces);
  return pieces;
}

/**
 * Linked partners must be given the same ids for the events that the cut halves, since partners know each other's
 * events by id.
 */
function cutOff(project: Project, clip: Clip, sec: number, eventIds: (key: string) => string): Clip {
  // A clip may carry settings of another kind, too.
  const { drawnFrom } = traitsOf(assetOf(project, clip));
  const eventIdAt = (eventId: string) => eventIds(`${eventId} ${sec}`);
  const split = splitEvents(clip, sec - clip.timelineStartSec, drawnFrom, eventIdAt);
  const sourceSec = sourceTimeAt(clip, sec);
  const right: Clip = {
    ...copyOf(clip),
    id: newId('clip'),
    timelineStartSec: sec,
    sourceInSec: sourceSec,
    speed: split.rightSpeed,
    ...split.rightSound,
    transform: { ...clip.transform, ...split.rightBase, opacity: split.rightOpacity },
    events: split.right,
    ...docPatch(clip, drawnFrom, split.rightParams),
  };
  setClipField(right, 'transitionIn', null);
  clip.events = split.left;
  setClipField(clip, 'transitionOut', null);
  clip.sourceOutSec = sourceSec;
  return right;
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
): string[] {
  const clips = new Map(project.clips.map((clip) => [clip.id, clip]));
  const pieces = created.flatMap((id) => clips.get(id) ?? []);
  const moved = selected.map((id) => {
    const clip = clips.get(id);
    const endSec = clip && clipEndSec(clip);
    const piece = pieces.find(
      ({ trackId, timelineStartSec }) =>
        trackId === clip?.trackId && Math.abs(timelineStartSec - (endSec as number)) <= TIME_EPS,
    );
    return piece?.id ?? id;
  });
  return [...new Set(moved)];
}
