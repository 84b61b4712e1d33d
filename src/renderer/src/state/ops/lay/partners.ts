import type { ClipIndex } from '#shared/project/clipIndex';
import type { TimeRange } from '#shared/project/time';
import { findTrack } from '#shared/project/tracks';
import { clipEndSec } from '#shared/speed/clipTime';
import { type Clip, MIN_TRANSITION_SEC, type Project, TIME_EPS, type TrackKind } from '#shared/types/project';
import { withLinked } from '../clips/links';
import { freeTrackOfKind, type TrackRange } from '../clips/tracks';
import { clearPlaces, indexWithout } from './overwrite';

// Clips that only come along with others, such as the sound of a dragged or pasted picture. They cover nothing but the
// sound of the very picture that is replaced: b-roll laid over somebody who speaks must leave the words alone.

/** The moved clips whose partners lead, by lying on tracks of this kind. */
export function partnersAmong(
  project: Project,
  moved: readonly Clip[],
  leadingKind: TrackKind | undefined,
): Set<Clip> {
  const leads = ({ trackId }: Clip) => findTrack(project, trackId)?.kind === leadingKind;
  const led = new Set(moved.filter(leads).map(({ linkGroupId }) => linkGroupId));
  return new Set(moved.filter((clip) => clip.linkGroupId && led.has(clip.linkGroupId) && !leads(clip)));
}

/** Puts the partners that would cover others on tracks with room for them, those of one track together. */
export function makeRoomForPartners(
  project: Project,
  moved: readonly Clip[],
  partners: ReadonlySet<Clip>,
): void {
  if (partners.size === 0) return;
  let still = indexWithout(project, moved);
  const replaced = replacedSounds(still, moved, partners);
  if (replaced.length > 0) {
    clearPlaces(project, replaced, moved, still);
    still = indexWithout(project, moved);
  }
  const crowded = new Map<string, Clip[]>();
  for (const partner of partners) {
    const [startSec, endSec] = [partner.timelineStartSec + TIME_EPS, clipEndSec(partner) - TIME_EPS];
    if (still.clipsBetween(partner.trackId, startSec, endSec).length === 0) continue;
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

/** A shot that one with sound of its own replaces takes its own sound along, as far as it is covered. */
function replacedSounds(still: ClipIndex, moved: readonly Clip[], partners: ReadonlySet<Clip>): TrackRange[] {
  const { project } = still;
  const kindOf = (trackId: string) => findTrack(project, trackId)?.kind;
  const sounds = new Map([...partners].map((partner) => [partner.linkGroupId, partner]));
  return moved.flatMap((leader) => {
    const partner = partners.has(leader) ? undefined : sounds.get(leader.linkGroupId);
    if (!partner) return [];
    const place = replacedRange(leader, partner);
    const [fromSec, toSec] = [leader.timelineStartSec + TIME_EPS, clipEndSec(leader) - TIME_EPS];
    return still.clipsBetween(leader.trackId, fromSec, toSec).flatMap(({ clip }) =>
      withLinked(project, clip)
        .filter(({ trackId }) => kindOf(trackId) === kindOf(partner.trackId))
        .map((sound) => ({
          trackId: sound.trackId,
          startSec: Math.max(place.startSec, sound.timelineStartSec),
          endSec: Math.min(place.endSec, clipEndSec(sound)),
        }))
        .filter(({ startSec, endSec }) => endSec - startSec > TIME_EPS),
    );
  });
}

/** The picture's time. Hardly a sound is as long as its picture: it needs a hair more room, or less. */
function replacedRange(picture: Clip, sound: Clip): TimeRange {
  const nearer = (sec: number, soundSec: number) =>
    Math.abs(soundSec - sec) < MIN_TRANSITION_SEC ? soundSec : sec;
  return {
    startSec: nearer(picture.timelineStartSec, sound.timelineStartSec),
    endSec: nearer(clipEndSec(picture), clipEndSec(sound)),
  };
}
