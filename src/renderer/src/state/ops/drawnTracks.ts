// Which track a new drawn clip goes on: over the picture, or it would not be seen.

import type { Project } from '#shared/types/project';
import { isFreeAt } from './insertOps';
import { addTrack } from './trackOps';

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
