/*
 * Looks up tracks by id and answers or changes their state directly in the given project. An
 * unknown id is no error: it counts as not locked, and the changing functions return false for it.
 */
import type { Project, Track } from '../types/project';

export function findTrack(project: Project, trackId: string): Track | undefined {
  return project.tracks.find((track) => track.id === trackId);
}

export function isTrackLocked(project: Project, trackId: string): boolean {
  return findTrack(project, trackId)?.locked ?? false;
}

/** The tracks that edits may change. */
export function openTrackIds({ tracks }: Project): Set<string> {
  return new Set(tracks.filter(({ locked }) => !locked).map(({ id }) => id));
}

/** Seen for a video track, heard for an audio track. */
export function isTrackVisible(track: Track): boolean {
  return track.kind === 'video' ? !track.hidden : !track.muted;
}

/** Whether anything changed. */
export function setTrackVisible(project: Project, trackId: string, visible: boolean): boolean {
  const track = findTrack(project, trackId);
  if (!track || isTrackVisible(track) === visible) return false;
  // Writes the same flag that isTrackVisible reads for this kind, so the other one keeps its
  // value.
  track[track.kind === 'video' ? 'hidden' : 'muted'] = !visible;
  return true;
}

/** Whether it was removed. */
export function removeTrackIfEmpty(project: Project, trackId: string): boolean {
  const at = project.tracks.findIndex((track) => track.id === trackId);
  // The track's fx are not looked at: only clips keep it from being removed.
  if (at < 0 || project.clips.some((clip) => clip.trackId === trackId)) return false;
  project.tracks.splice(at, 1);
  return true;
}
