import { ClipIndex, type PlacedClip } from '#shared/project/clipIndex';
import { findTrack } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, MIN_TRANSITION_SEC, type Project, TIME_EPS, type TrackKind } from '#shared/types/project';
import type { Joined } from './crossfadeOps';
import { freeTrackOfKind } from './insertOps';

// Clips that only come along with others, such as the sound of a dragged or pasted picture. They cover nothing: b-roll
// laid over somebody who speaks must leave the words alone.

/** Those of the clips that are put down whose partners lead, by lying on tracks of this kind. */
export function partnersAmong(
  project: Project,
  moved: readonly Clip[],
  leadingKind: TrackKind | undefined,
): Set<Clip> {
  const leads = ({ trackId }: Clip) => findTrack(project, trackId)?.kind === leadingKind;
  const led = new Set(moved.filter(leads).map(({ linkGroupId }) => linkGroupId));
  return new Set(moved.filter((clip) => clip.linkGroupId && led.has(clip.linkGroupId) && !leads(clip)));
}

/** A partner joins another clip only where those that lead it are joined too. */
export function isJoinedAlike(partner: Clip, still: Clip, joined: readonly Joined[]): boolean {
  return joined.some(([moved, other]) => areLinked(moved, partner) && areLinked(other, still));
}

/** Puts the partners that would cover others on tracks with room for them, those of one track together. */
export function makeRoomForPartners(
  project: Project,
  moved: readonly Clip[],
  partners: ReadonlySet<Clip>,
): void {
  if (partners.size === 0) return;
  const laid = new Set(moved);
  const still = new ClipIndex({ ...project, clips: project.clips.filter((clip) => !laid.has(clip)) });
  const under = (clip: Clip): readonly PlacedClip[] => {
    const [startSec, endSec] = [clip.timelineStartSec + TIME_EPS, clipEndSec(clip) - TIME_EPS];
    return still.clipsBetween(clip.trackId, startSec, endSec);
  };
  /** Where a picture trims another one by less than the shortest fade, its sound may do the same. */
  const isTrimmedAlike = (partner: Clip, { clip, startSec, endSec }: PlacedClip) => {
    const overlapSec = Math.min(endSec, clipEndSec(partner)) - Math.max(startSec, partner.timelineStartSec);
    const leaders = moved.filter((one) => one !== partner && areLinked(one, partner));
    return (
      overlapSec < MIN_TRANSITION_SEC &&
      leaders.some((leader) => under(leader).some((placed) => areLinked(placed.clip, clip)))
    );
  };
  const crowded = new Map<string, Clip[]>();
  for (const partner of partners) {
    if (under(partner).every((placed) => isTrimmedAlike(partner, placed))) continue;
    crowded.set(partner.trackId, [...(crowded.get(partner.trackId) ?? []), partner]);
  }
  for (const [trackId, clips] of crowded) {
    const kind = findTrack(project, trackId)?.kind ?? 'audio';
    const staying = project.clips.filter((clip) => !clips.includes(clip));
    const places = clips.map((clip) => ({ startSec: clip.timelineStartSec, endSec: clipEndSec(clip) }));
    const freeId = freeTrackOfKind({ ...project, clips: staying }, kind, places);
    for (const clip of clips) clip.trackId = freeId;
  }
}

function areLinked(a: Clip, b: Clip): boolean {
  return a.linkGroupId !== null && a.linkGroupId === b.linkGroupId;
}
