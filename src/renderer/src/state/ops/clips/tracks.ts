// Adding, deleting and ordering tracks, and finding one with room. The list runs from top to bottom, video tracks before
// audio tracks.

import { newId } from '#shared/ids';
import { ClipIndex } from '#shared/project/clipIndex';
import type { TimeRange } from '#shared/project/time';
import { makeTrack, type Project, TIME_EPS, type Track, type TrackKind } from '#shared/types/project';

/** A stretch of a track. */
export interface TrackRange extends TimeRange {
  readonly trackId: string;
}

/** A new video track goes to the top, a new audio track to the bottom. */
export function addTrack(project: Project, kind: TrackKind): Track {
  const number = project.tracks.filter((track) => track.kind === kind).length + 1;
  const track = makeTrack(newId(kind === 'video' ? 'v' : 'a'), kind, number);
  if (kind === 'video') project.tracks.unshift(track);
  else project.tracks.push(track);
  return track;
}

/** Deletes the track with its clips; answers their ids, or null when there is no such track. */
export function deleteTrack(project: Project, trackId: string): string[] | null {
  const index = project.tracks.findIndex(({ id }) => id === trackId);
  if (index < 0) return null;
  project.tracks.splice(index, 1);
  const removed = project.clips.filter((clip) => clip.trackId === trackId).map(({ id }) => id);
  project.clips = project.clips.filter((clip) => clip.trackId !== trackId);
  freeLoneClips(project);
  return removed;
}

/** A link group only means something with two or more members. */
function freeLoneClips({ clips }: Project): void {
  const members = new Map<string | null, number>();
  for (const { linkGroupId } of clips) members.set(linkGroupId, (members.get(linkGroupId) ?? 0) + 1);
  for (const clip of clips) {
    if ((members.get(clip.linkGroupId) ?? 0) < 2) clip.linkGroupId = null;
  }
}

/** Places a track before another one of its kind, or with null at the bottom of its kind. */
export function moveTrack(project: Project, trackId: string, beforeTrackId: string | null): boolean {
  const from = project.tracks.findIndex(({ id }) => id === trackId);
  const moving = project.tracks[from];
  if (!moving || beforeTrackId === trackId) return false;
  const rest = project.tracks.filter((track) => track !== moving);
  const to =
    beforeTrackId === null ? bottomOf(rest, moving.kind) : rest.findIndex(({ id }) => id === beforeTrackId);
  if (to < 0 || to === from) return false;
  if (beforeTrackId !== null && rest[to]?.kind !== moving.kind) return false;
  rest.splice(to, 0, moving);
  project.tracks = rest;
  return true;
}

function bottomOf(tracks: readonly Track[], kind: TrackKind): number {
  const last = tracks.findLastIndex((track) => track.kind === kind);
  if (last >= 0) return last + 1;
  return kind === 'video' ? 0 : tracks.length;
}

/** Answers which tracks have nothing in these places. */
function isFreeAt(project: Project, places: readonly TimeRange[]): (track: Track) => boolean {
  const index = new ClipIndex(project);
  return ({ id }) =>
    places.every(
      ({ startSec, endSec }) => index.clipsBetween(id, startSec + TIME_EPS, endSec - TIME_EPS).length === 0,
    );
}

/** An unlocked track with nothing in these places: the lowest video or highest audio track, or a new one. */
export function freeTrackOfKind(project: Project, kind: TrackKind, places: readonly TimeRange[]): string {
  const isFree = isFreeAt(project, places);
  const free = project.tracks.filter((track) => track.kind === kind && !track.locked && isFree(track));
  const nearest = kind === 'video' ? free.at(-1) : free[0];
  return (nearest ?? addTrack(project, kind)).id;
}

/** The lowest unlocked video track with nothing in that stretch, on it or over it; a new one on top when there is none. */
export function trackOverPicture(project: Project, startSec: number, endSec: number): string {
  const isFree = isFreeAt(project, [{ startSec, endSec }]);
  const topmost = project.tracks.findIndex((track) => track.kind !== 'video' || !isFree(track));
  const over = project.tracks.slice(0, topmost < 0 ? undefined : topmost);
  return (over.findLast(({ locked }) => !locked) ?? addTrack(project, 'video')).id;
}

/**
 * The first unlocked track of that name, or of that name and a number, with nothing in that stretch; a new one on top
 * when there is none.
 */
export function namedTrackFor(project: Project, title: string, startSec: number, endSec: number): string {
  const isFree = isFreeAt(project, [{ startSec, endSec }]);
  const own = project.tracks.filter(
    ({ kind, name }) => kind === 'video' && (name === title || name.startsWith(`${title} `)),
  );
  const free = own.find((track) => !track.locked && isFree(track));
  if (free) return free.id;
  const track = addTrack(project, 'video');
  track.name = own.length === 0 ? title : `${title} ${own.length + 1}`;
  return track.id;
}
