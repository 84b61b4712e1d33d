import { newId } from '#shared/ids';
import { findTrack, isTrackLocked } from '#shared/project/tracks';
import { countBelow } from '#shared/sorted';
import { clipEndSec } from '#shared/speed/clipTime';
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

/** Amounts this close differ by rounding alone. */
const SAME = 0.001;

/**
 * Parts the link groups whose clips have come to lie on different sides of a cut, or have moved by different amounts.
 * The clips with a group's lowest amount keep its id.
 */
export function partLinks(clips: readonly Clip[], amountOf: (clip: Clip) => number): void {
  const lowest = new Map<string, number>();
  for (const clip of clips) {
    const { linkGroupId } = clip;
    if (linkGroupId === null) continue;
    lowest.set(linkGroupId, Math.min(lowest.get(linkGroupId) ?? Number.POSITIVE_INFINITY, amountOf(clip)));
  }
  const parted = new Map<string, string>();
  for (const clip of clips) {
    const { linkGroupId } = clip;
    if (linkGroupId === null) continue;
    const aboveLowest = Math.round((amountOf(clip) - (lowest.get(linkGroupId) as number)) / SAME);
    if (aboveLowest === 0) continue;
    const key = `${linkGroupId} ${aboveLowest}`;
    const partedId = parted.get(key) ?? newId('link');
    parted.set(key, partedId);
    clip.linkGroupId = partedId;
  }
}

/** Parts the links of clips that lie on different sides of these times. */
export function partLinksAt(clips: readonly Clip[], secs: readonly number[]): void {
  partLinks(clips, (clip) => countBelow(secs, middleOf(clip)));
}

export function middleOf(clip: Clip): number {
  return (clip.timelineStartSec + clipEndSec(clip)) / 2;
}
