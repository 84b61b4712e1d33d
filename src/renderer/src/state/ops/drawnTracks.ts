// Which track a new drawn clip goes on: over the picture, or it would not be seen.

import type { Project } from '#shared/types/project';
import { SHAPE_TRACK_NAME } from '#shared/types/shape';
import { isFreeAt } from './insertOps';
import { addTrack } from './trackOps';

/** The lowest unlocked video track with nothing in that stretch, on it or over it; a new one on top when there is none. */
export function trackOverPicture(project: Project, startSec: number, endSec: number): string {
  const isFree = isFreeAt(project, [{ startSec, endSec }]);
  const topmost = project.tracks.findIndex((track) => track.kind !== 'video' || !isFree(track));
  const over = project.tracks.slice(0, topmost < 0 ? undefined : topmost);
  return (over.findLast(({ locked }) => !locked) ?? addTrack(project, 'video')).id;
}

function isShapeTrackName(name: string): boolean {
  return name === SHAPE_TRACK_NAME || name.startsWith(`${SHAPE_TRACK_NAME} `);
}

/** The first unlocked shape track with nothing in that stretch, or a new one on top. */
export function shapeTrackFor(project: Project, startSec: number, endSec: number): string {
  const isFree = isFreeAt(project, [{ startSec, endSec }]);
  const own = project.tracks.filter(({ kind, name }) => kind === 'video' && isShapeTrackName(name));
  const free = own.find((track) => !track.locked && isFree(track));
  if (free) return free.id;
  const track = addTrack(project, 'video');
  track.name = own.length === 0 ? SHAPE_TRACK_NAME : `${SHAPE_TRACK_NAME} ${own.length + 1}`;
  return track.id;
}
