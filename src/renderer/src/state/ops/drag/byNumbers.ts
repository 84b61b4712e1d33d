// Placing clips by numbers: the same moves and trims as with the pointer, for whoever has none.

import { findClip, findClips } from '#shared/project/clips';
import { snapToFrame } from '#shared/project/time';
import { findTrack, isTrackLocked } from '#shared/project/tracks';
import type { Clip, Project } from '#shared/types/project';
import { cutFinder } from '../clips/cutPoints';
import { beginMove, clipsToMove, dropClips, moveClips, shiftToFrame } from './move';
import { beginTrim, type TrimEdge, trimTo } from './trim';

export type PlaceResult = { readonly ok: true } | { readonly ok: false; readonly why: string };

/**
 * Puts a clip with its linked partners at the frame nearest to a time, or at the cut beside that, and itself on
 * another track when told.
 */
export function moveClipTo(
  project: Project,
  clipId: string,
  startSec: number,
  trackId?: string,
): PlaceResult {
  const clip = findClip(project, clipId);
  if (!clip) return { ok: false, why: `no clip ${clipId}` };
  const movingIds = clipsToMove(project, [], clipId);
  const why = lockedWhy(project, movingIds) ?? trackWhy(project, clip, trackId);
  if (why) return { ok: false, why };

  const move = beginMove(project, clipId, movingIds);
  const { timelineStartSec, trackId: fromTrackId } = clip;
  const onFrameSec = timelineStartSec + shiftToFrame(move, startSec - timelineStartSec, project.canvas.fps);
  const others = { ...project, clips: project.clips.filter(({ id }) => !move.places.has(id)) };
  const cutSec = cutFinder(others, new Set([trackId ?? fromTrackId]))(onFrameSec);
  moveClips(project, move, cutSec - timelineStartSec);
  // Its partners stay where they are.
  clip.trackId = trackId ?? clip.trackId;
  dropClips(project, move);
  return { ok: true };
}

function lockedWhy(project: Project, clipIds: readonly string[]): string | null {
  const isLocked = findClips(project, clipIds).some((clip) => isTrackLocked(project, clip.trackId));
  return isLocked ? 'the clip (or a linked partner) is on a locked track' : null;
}

function trackWhy(project: Project, clip: Clip, trackId: string | undefined): string | null {
  if (trackId === undefined || trackId === clip.trackId) return null;
  const track = findTrack(project, trackId);
  const own = findTrack(project, clip.trackId);
  if (!track) return `no track ${trackId}`;
  if (track.kind !== own?.kind) {
    return `track ${trackId} is ${track.kind}, the clip is on a ${own?.kind} track`;
  }
  return track.locked ? `track ${trackId} is locked` : null;
}

/** Answers where the edge is then, or null when there is no such clip. */
export function trimClipEdge(project: Project, clipId: string, edge: TrimEdge, sec: number): number | null {
  const trim = beginTrim(project, clipId, edge);
  return trim && trimTo(project, trim, snapToFrame(sec, project.canvas.fps));
}
