import { findTrack, isTrackLocked } from '#shared/project/tracks';
import type { Clip, Project } from '#shared/types/project';

/** The project's clips by link group, for an edit that asks for the partners of many clips. */
export type LinkGroups = ReadonlyMap<string | null, readonly Clip[]>;

export function linkGroups({ clips }: Project): LinkGroups {
  const groups = new Map<string | null, Clip[]>();
  for (const clip of clips) {
    const members = groups.get(clip.linkGroupId);
    if (members) members.push(clip);
    else groups.set(clip.linkGroupId, [clip]);
  }
  return groups;
}

/** The clip, and those of its linked partners that lie on unlocked tracks. */
export function withLinked(project: Project, clip: Clip, groups?: LinkGroups): Clip[] {
  const { linkGroupId } = clip;
  if (!linkGroupId) return [clip];
  const members =
    groups?.get(linkGroupId) ?? project.clips.filter((other) => other.linkGroupId === linkGroupId);
  return [clip, ...members.filter((other) => other !== clip && !isTrackLocked(project, other.trackId))];
}

/** Of a linked pair the picture owns the speed. */
export function ownerOf(project: Project, clip: Clip, groups?: LinkGroups): Clip {
  const picture = withLinked(project, clip, groups).find(({ trackId }) => {
    const track = findTrack(project, trackId);
    return track?.kind === 'video' && !track.locked;
  });
  return picture ?? clip;
}
