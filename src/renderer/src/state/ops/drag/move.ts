// Moving clips: every step places them anew from where they were when the move began, and `dropClips` puts them down.
// There a lone sound that lands near its place beside its picture takes that (`soundAlone`), overlaps at an end become
// cross fades (`transitions/crossfadeOverlaps`), partners that only came along look for room (`lay/partners`), and what
// else lies under the clips is overwritten (`lay/overwrite`).

import { ClipIndex } from '#shared/project/clipIndex';
import { findClips } from '#shared/project/clips';
import { frameSec, snapToFrame } from '#shared/project/time';
import { findTrack } from '#shared/project/tracks';
import { type Clip, type Project, TIME_EPS, type Track } from '#shared/types/project';
import { expandLinked } from '../../selection';
import { clipsNear } from '../clips/near';
import { loseJoin } from '../clips/remove';
import { type Covered, coveredIf } from '../lay/covered';
import { layClips } from '../lay/overwrite';
import { makeRoomForPartners, partnersAmong } from '../lay/partners';
import { moveClipStart } from '../time/clipEdges';
import { anchorPull } from '../transitions/anchors';
import {
  type CrossfadeReaches,
  crossfadeOverlaps,
  crossfadeReaches,
  type Joined,
} from '../transitions/crossfadeOverlaps';
import { lateSound } from './soundAlone';

export interface ClipMove {
  grabbedId: string;
  clipIds: readonly string[];
  /** Where the clips were when the move began. */
  places: ReadonlyMap<string, ClipPlace>;
  /** The earliest start of the moved clips. */
  earliestSec: number;
  /** The cross fades that the moved clips had then with clips that stay. */
  reaches: CrossfadeReaches;
}

interface ClipPlace {
  startSec: number;
  trackId: string;
}

/**
 * The selection with all linked partners. Sound that is grabbed slides against its picture, unless more is selected
 * than those two: then all of it moves.
 */
export function clipsToMove(project: Project, selectedIds: readonly string[], grabbedId: string): string[] {
  const own = new Set(expandLinked(project, [grabbedId]));
  const isSound = ({ trackId }: Clip) => findTrack(project, trackId)?.kind === 'audio';
  const isAlone = selectedIds.every((id) => own.has(id)) && findClips(project, [grabbedId]).some(isSound);
  if (!isAlone) return expandLinked(project, [...selectedIds, grabbedId]);
  return findClips(project, [...own])
    .filter(isSound)
    .map(({ id }) => id);
}

export function beginMove(
  project: Project,
  grabbedId: string,
  clipIds: readonly string[],
  index: ClipIndex = new ClipIndex(project),
): ClipMove {
  const places = new Map<string, ClipPlace>();
  for (const id of clipIds) {
    const clip = index.clip(id);
    if (clip) places.set(id, { startSec: clip.timelineStartSec, trackId: clip.trackId });
  }
  const earliestSec = Math.min(...[...places.values()].map(({ startSec }) => startSec));
  const reaches = crossfadeReaches(project, clipIds, index);
  return { grabbedId, clipIds: [...places.keys()], places, earliestSec, reaches };
}

/** Whether no clip would start before 0. */
export function canShift(move: ClipMove, shiftSec: number): boolean {
  return move.earliestSec + shiftSec >= 0;
}

/** The shift nearest to the wanted one that puts the grabbed clip on a frame and no clip before 0. */
export function shiftToFrame(move: ClipMove, wantedSec: number, fps: number): number {
  const grabbedSec = move.places.get(move.grabbedId)?.startSec ?? 0;
  const shiftSec = snapToFrame(grabbedSec + Math.max(wantedSec, -move.earliestSec), fps) - grabbedSec;
  return canShift(move, shiftSec + TIME_EPS) ? shiftSec : shiftSec + frameSec(fps);
}

/**
 * Places the clips this much later than they were, and carries those of the grabbed clip's kind to its new track.
 * Answers the tracks that clips were taken from or put on.
 */
export function moveClips(
  project: Project,
  move: ClipMove,
  shiftSec: number,
  toTrackId?: string,
): Set<string> {
  const tracks = tracksAfterMove(project, move, toTrackId);
  const changedTracks = new Set<string>();
  for (const clip of findClips(project, move.clipIds)) {
    const place = move.places.get(clip.id) as ClipPlace;
    changedTracks.add(clip.trackId);
    clip.timelineStartSec = Math.max(0, place.startSec + shiftSec);
    clip.trackId = tracks.get(place.trackId) ?? place.trackId;
    changedTracks.add(clip.trackId);
  }
  return changedTracks;
}

/** The new track by the old one; none when the grabbed clip's step to its new track leads any clip nowhere. */
function tracksAfterMove(project: Project, move: ClipMove, toTrackId?: string): Map<string, string> {
  const none = new Map<string, string>();
  const target = toTrackId === undefined ? undefined : findTrack(project, toTrackId);
  if (!target) return none;
  const sameKind = project.tracks.filter(({ kind }) => kind === target.kind);
  const from = sameKind.findIndex(({ id }) => id === move.places.get(move.grabbedId)?.trackId);
  if (from < 0) return none;
  const steps = sameKind.indexOf(target) - from;
  const moved = new Map<string, string>();
  for (const { trackId } of move.places.values()) {
    const at = sameKind.findIndex(({ id }) => id === trackId);
    if (at < 0) continue;
    const to: Track | undefined = sameKind[at + steps];
    if (!to || to.locked) return none;
    moved.set(trackId, to.id);
  }
  return moved;
}

/** Pulls the moved clips on so that anchors meet; answers where they do, or null. */
export function pullToAnchors(project: Project, move: ClipMove, reachSec: number): number | null {
  const pull = anchorPull(project, move.clipIds, reachSec);
  if (!pull) return null;
  const moving = project.clips.filter(({ id }) => move.places.has(id));
  if (moving.some((clip) => clip.timelineStartSec + pull.offset < 0)) return null;
  for (const clip of moving) clip.timelineStartSec += pull.offset;
  return pull.atSec;
}

export function dropClips(project: Project, move: ClipMove): void {
  const moved = findClips(project, move.clipIds);
  // Pictures start between frames: a sound that is brought back to its own lands beside it.
  const lateSec = lateSound(project, move.clipIds) ?? 0;
  if (Math.abs(lateSec) < frameSec(project.canvas.fps)) {
    for (const clip of moved) {
      clip.timelineStartSec -= lateSec;
      if (clip.timelineStartSec < 0) moveClipStart(clip, 0);
    }
  }
  const grabbed = moved.find(({ id }) => id === move.grabbedId);
  const partners = partnersAmong(project, moved, grabbed && findTrack(project, grabbed.trackId)?.kind);
  const leadersFirst = [...moved.filter((clip) => !partners.has(clip)), ...partners].map(({ id }) => id);
  const joined = crossfadeOverlaps(
    project,
    leadersFirst,
    move.reaches,
    project.canvas.fps,
    (clip, still, before) => !partners.has(clip) || isJoinedAlike(clip, still, before),
  );
  makeRoomForPartners(project, moved, partners);
  layClips(project, moved);
  dropLostFades(project, move.reaches, joined);
}

/** A partner joins another clip only where those that lead it are joined too. */
function isJoinedAlike(partner: Clip, still: Clip, joined: readonly Joined[]): boolean {
  return joined.some(([moved, other]) => areLinked(moved, partner) && areLinked(other, still));
}

function areLinked(a: Clip, b: Clip): boolean {
  return a.linkGroupId !== null && a.linkGroupId === b.linkGroupId;
}

/** A cross fade belongs to its join: it neither goes along with a clip that is moved away nor stays behind. */
function dropLostFades(project: Project, reaches: CrossfadeReaches, joined: readonly Joined[]): void {
  if (reaches.size === 0) return;
  const index = new ClipIndex(project);
  const renewed = new Set(joined.map(([a, b]) => (a.timelineStartSec > b.timelineStartSec ? a : b)));
  const check = (earlierId: string | undefined, laterId: string | undefined) => {
    const later = laterId === undefined ? undefined : index.clip(laterId);
    if (earlierId === undefined || !later || renewed.has(later)) return;
    if (index.touchingBefore(later)?.id !== earlierId) loseJoin(later);
  };
  for (const [id, { before, after }] of reaches) {
    check(before?.clipId, id);
    check(id, after?.clipId);
  }
}

/** What the clips would cover if they were dropped now. */
export function coveredByDrop(index: ClipIndex, move: ClipMove): Covered[] {
  const moving = move.clipIds.flatMap((id) => index.clip(id) ?? []);
  const places = moving
    .map((clip) => ({ trackId: clip.trackId, startSec: clip.timelineStartSec, endSec: index.endSec(clip) }))
    .filter(({ trackId, startSec, endSec }) =>
      clipsNear(index, [trackId], startSec, endSec).some(({ id }) => !move.places.has(id)),
    );
  if (places.length === 0) return [];
  return coveredIf(index, places, (trial) => {
    dropClips(trial, move);
    return move.clipIds;
  });
}
