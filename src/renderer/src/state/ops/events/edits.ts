// Adding, sliding, resizing and deleting a clip's events. They stay apart: none starts before the one before it
// ends.

import { newId } from '#shared/ids';
import { blendNumbers } from '#shared/lines/valueLine';
import { clipContains, eventEndSec, findClip, sortEvents } from '#shared/project/clips';
import { clipDurationSec } from '#shared/speed/clipTime';
import { hasSpeedRamp } from '#shared/speed/speedRamp';
import type { Clip, ClipEvent, Project } from '#shared/types/project';
import { copyOf } from '../../copyOf';
import { keepingEventFrames } from '../clips/eventFrames';
import { placementAt } from '../clips/eventValues';

/** Times closer than this are the same but for rounding. */
const SAME_SEC = 1e-9;
/** Enough to find a moment of any clip to a fraction of a frame. */
const HALVINGS = 24;

export type AddedEvent = { event: ClipEvent } | { refused: string };

/** The new event keeps the picture as it is there: it changes nothing until it is edited. */
export function addEvent(
  project: Project,
  clipId: string,
  timelineSec: number,
  durSec: number,
  minDurSec: number,
  eps: number,
): AddedEvent {
  const clip = findClip(project, clipId);
  if (!clip || !clipContains(clip, timelineSec)) {
    return { refused: 'the playhead is not over the clip. Move it inside the clip first.' };
  }
  const wantedSec = Math.max(0, timelineSec - clip.timelineStartSec);
  let atSec = wantedSec;
  let untilSec = clipDurationSec(clip);
  for (const event of clip.events) {
    const endSec = eventEndSec(event);
    if (Math.abs(event.atSec - wantedSec) <= eps) return { refused: 'an event already starts here.' };
    if (event.atSec > wantedSec) {
      untilSec = Math.min(untilSec, event.atSec);
    } else if (wantedSec < endSec - eps) {
      return { refused: "the playhead is inside another event. Move it past that event's end." };
    } else {
      atSec = Math.max(atSec, endSec);
    }
  }
  const roomSec = untilSec - atSec;
  if (roomSec < minDurSec - SAME_SEC) return { refused: 'there is less than a frame of room here.' };
  const event = {
    id: newId('ev'),
    atSec,
    durSec: Math.max(minDurSec, Math.min(durSec, roomSec)),
    ...placementAt(clip, atSec),
  };
  clip.events.push(event);
  sortEvents(clip.events);
  return { event };
}

export function findEvent(clip: Clip, eventId: string): ClipEvent | undefined {
  return clip.events.find(({ id }) => id === eventId);
}

/** Between the neighbours of an event; infinite where it has none. */
function gapAround(clip: Clip, event: ClipEvent): { fromSec: number; toSec: number } {
  let fromSec = Number.NEGATIVE_INFINITY;
  let toSec = Number.POSITIVE_INFINITY;
  for (const other of clip.events) {
    if (other.id === event.id) continue;
    if (other.atSec < event.atSec) fromSec = Math.max(fromSec, eventEndSec(other));
    else toSec = Math.min(toSec, other.atSec);
  }
  return { fromSec, toSec };
}

/** The span that an event may fill: between its neighbours and inside the clip. */
export function room(clip: Clip, event: ClipEvent): { lo: number; hi: number } {
  const { fromSec, toSec } = gapAround(clip, event);
  return { lo: Math.max(0, fromSec), hi: Math.min(clipDurationSec(clip), toSec) };
}

type Span = Pick<ClipEvent, 'atSec' | 'durSec'>;

/**
 * How far an event gets on its way to where it is wanted. A speed event makes its clip shorter or longer on that way:
 * it stops while the clip, played with the event there, still reaches the end of every event that it reaches now.
 */
function furthestInside(clip: Clip, event: ClipEvent, wanted: Span): Span {
  if (!hasSpeedRamp(clip)) return wanted;
  const isReached = (one: Clip, other: ClipEvent) => eventEndSec(other) <= clipDurationSec(one) + SAME_SEC;
  const reached = new Set(clip.events.filter((other) => isReached(clip, other)).map(({ id }) => id));
  const at = (share: number): Span => ({
    atSec: blendNumbers(event.atSec, wanted.atSec, share),
    durSec: blendNumbers(event.durSec, wanted.durSec, share),
  });
  const fits = (share: number) => {
    const copy = copyOf(clip);
    keepingEventFrames(copy, () => Object.assign(findEvent(copy, event.id) ?? {}, at(share)), 'edited');
    return copy.events.every((other) => !reached.has(other.id) || isReached(copy, other));
  };
  if (fits(1)) return wanted;
  let [inside, outside] = [0, 1];
  for (let step = 0; step < HALVINGS; step += 1) {
    const middle = (inside + outside) / 2;
    if (fits(middle)) inside = middle;
    else outside = middle;
  }
  return at(inside);
}

/** Answers how far the event slid. */
export function moveEventTo(project: Project, clipId: string, eventId: string, atSec: number): number {
  const clip = findClip(project, clipId);
  const event = clip && findEvent(clip, eventId);
  if (!event) return 0;
  const { durSec } = event;
  const { lo, hi } = room(clip, event);
  const wanted = { atSec: Math.max(lo, Math.min(atSec, hi - durSec)), durSec };
  const { atSec: toSec } = furthestInside(clip, event, wanted);
  const movedSec = toSec - event.atSec;
  if (Math.abs(movedSec) < SAME_SEC) return 0;
  event.atSec = toSec;
  sortEvents(clip.events);
  return movedSec;
}

export function resizeEvent(
  project: Project,
  clipId: string,
  eventId: string,
  edge: 'start' | 'end',
  toSec: number,
  minDurSec: number,
): boolean {
  const clip = findClip(project, clipId);
  const event = clip && findEvent(clip, eventId);
  if (!event) return false;
  const { lo, hi } = room(clip, event);
  const neighbours = gapAround(clip, event);
  let startSec = event.atSec;
  let endSec = eventEndSec(event);
  // The shortest length goes before the clip's edges, but never into a neighbour.
  if (edge === 'start') {
    startSec = Math.max(Math.min(Math.max(toSec, lo), endSec - minDurSec), neighbours.fromSec);
  } else {
    endSec = Math.min(Math.max(Math.min(toSec, hi), startSec + minDurSec), neighbours.toSec);
  }
  const resized = furthestInside(clip, event, { atSec: startSec, durSec: endSec - startSec });
  if (Math.abs(resized.durSec - event.durSec) < SAME_SEC) return false;
  Object.assign(event, resized);
  return true;
}

export function deleteEvent(project: Project, clipId: string, eventId: string): boolean {
  const clip = findClip(project, clipId);
  const index = clip ? clip.events.findIndex(({ id }) => id === eventId) : -1;
  if (index < 0) return false;
  clip?.events.splice(index, 1);
  return true;
}
