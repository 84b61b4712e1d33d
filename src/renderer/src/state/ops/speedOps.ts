// A clip's speed at a time. One such edit changes the clip's length, the places of its events, its linked
// partners and the clips after it, in this order from the inside out: the events return to their frames, the
// partners take over the result, and only then do the tracks see how much longer or shorter the clips became.

import { findClip, findClips } from '#shared/project/clips';
import { findTrack, isTrackLocked } from '#shared/project/tracks';
import { clipDurationSec, clipEndSec } from '#shared/speed/clipTime';
import { isSampled } from '#shared/speed/sampledSpeed';
import { hasSpeedRamp, speedAtOffset } from '#shared/speed/speedRamp';
import { type Clip, type ClipEvent, MIN_SPEED, type Project } from '#shared/types/project';
import { SAMPLE_ABOVE_SPEED } from '#shared/types/timing';
import { shortNumber } from '#shared/words';
import { copyOf } from '../copyOf';
import { keepingEventFrames } from './eventFrames';
import { currentEvent, pinNextEvent } from './eventOps';
import { moveLaterClips } from './trackRoom';

export interface SpeedEditResult {
  changed: boolean;
  /** Only when nothing changed. */
  refused?: string;
  /** A remark for the status line. */
  note?: string;
}

/** The speed that an edit at this time changes. */
export function editSpeedAt(clip: Clip, timelineSec: number, eps: number): number {
  const event = currentEvent(clip, timelineSec - clip.timelineStartSec, eps);
  return event ? (event.speed ?? speedAtOffset(clip, event.atSec)) : clip.speed;
}

export function setSpeedAt(
  project: Project,
  clipIds: readonly string[],
  timelineSec: number,
  eps: number,
  speed: number,
  maxSpeed: number,
): SpeedEditResult {
  const open = findClips(project, clipIds).filter(({ trackId }) => !isTrackLocked(project, trackId));
  const groups = linkGroups(project);
  const owners = new Set(open.map((clip) => ownerOf(project, clip, groups)));
  const affected = new Set([...owners].flatMap((owner) => withLinked(project, owner, groups)));
  let changed = false;
  let refused: string | undefined;
  let note: string | undefined;
  keepingTrackRoom(project, [...affected], () => {
    for (const owner of owners) {
      const event = currentEvent(owner, timelineSec - owner.timelineStartSec, eps);
      if (event && isSampled(owner.speed)) {
        refused =
          `Speed: this clip plays at ${shortNumber(owner.speed)}x, which is sampled. Speed changes inside a clip` +
          " work up to 16x: set the clip's own speed (before its first event) to 16x or less first.";
        continue;
      }
      const topSpeed = event || hasSpeedRamp(owner) ? Math.min(maxSpeed, SAMPLE_ABOVE_SPEED) : maxSpeed;
      const wanted = Math.min(maxSpeed, Math.max(MIN_SPEED, speed));
      if (wanted > topSpeed) note = 'Speed: a clip with speed events goes up to 16x, so it is set to 16x.';
      if (!writeSpeed(owner, event, Math.min(topSpeed, wanted))) continue;
      mirrorEvents(owner, withLinked(project, owner, groups).slice(1));
      changed = true;
    }
  });
  return {
    changed,
    ...(refused !== undefined && !changed && { refused }),
    ...(note !== undefined && { note }),
  };
}

function writeSpeed(owner: Clip, event: ClipEvent | undefined, speed: number): boolean {
  const target = event ?? owner;
  if (target.speed !== undefined && Math.abs(target.speed - speed) <= 1e-9) return false;
  pinNextEvent(owner, event, 'speed', (offsetSec) => speedAtOffset(owner, offsetSec));
  const change = () => {
    target.speed = speed;
  };
  keepingEventFrames(owner, change, new Set(event && [event.id]));
  return true;
}

/**
 * Runs an edit of a clip's events. The events it does not touch stay on their frames, the linked partners follow,
 * and the later clips keep their distance. An edit that changes no event changes nothing else either. With `earlier`
 * the edit starts from the events as they were before, and so takes the place of the edits since then.
 */
export function editEventsLinked<T>(
  project: Project,
  clipId: string,
  edit: () => T,
  earlier?: readonly ClipEvent[],
): T {
  const clip = findClip(project, clipId);
  if (!clip) return edit();
  const before = JSON.stringify(clip.events);
  const idsBefore = clip.events.map(({ id }) => id);
  return keepingTrackRoom(project, withLinked(project, clip), () => {
    if (earlier) clip.events = copyOf([...earlier]);
    const result = keepingEventFrames(clip, edit, 'edited');
    if (JSON.stringify(clip.events) !== before) mirrorLinkedEvents(project, clip, idsBefore);
    return result;
  });
}

/** The project's clips by link group, for an edit that asks for the partners of many clips. */
type LinkGroups = ReadonlyMap<string | null, readonly Clip[]>;

function linkGroups({ clips }: Project): LinkGroups {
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

/** When the change makes the clips longer or shorter, the clips after them on their tracks keep their distance. */
export function keepingTrackRoom<T>(project: Project, clips: readonly Clip[], change: () => T): T {
  const before = clips.map((clip) => ({ clip, endSec: clipEndSec(clip), lengthSec: clipDurationSec(clip) }));
  const result = change();
  const growths = before.map(({ clip, endSec, lengthSec }) => ({
    trackId: clip.trackId,
    fromSec: endSec,
    bySec: clipDurationSec(clip) - lengthSec,
    grown: clip,
  }));
  moveLaterClips(
    project,
    growths.filter(({ bySec }) => Math.abs(bySec) >= 1e-9),
  );
  return result;
}

/** Lets the linked partners on unlocked tracks follow the clip, and answers them. */
export function mirrorLinkedEvents(project: Project, from: Clip, idsBefore?: readonly string[]): Clip[] {
  const [, ...partners] = withLinked(project, from);
  mirrorEvents(from, partners, idsBefore);
  return partners;
}

/**
 * Gives the partners the clip's speed and the times and speeds of its events; all else stays each partner's own.
 * Partners know an event by its id or, where theirs go by other ids, by its place among the events, as these were
 * before the clip's were edited.
 */
function mirrorEvents(from: Clip, partners: readonly Clip[], idsBefore?: readonly string[]): void {
  const places = idsBefore ?? from.events.map(({ id }) => id);
  for (const partner of partners) {
    const own = partner.events;
    partner.events = from.events.map((event) => {
      const samePlace = own.length === places.length ? own[places.indexOf(event.id)] : undefined;
      const match = own.find(({ id }) => id === event.id) ?? samePlace ?? event;
      const mirrored = { ...copyOf(match), atSec: event.atSec, durSec: event.durSec };
      if (event.speed === undefined) delete mirrored.speed;
      else mirrored.speed = event.speed;
      return mirrored;
    });
    partner.speed = from.speed;
  }
}
