// The tint track and its events, which stay apart: none starts before the one before it ends. Operations answer
// whether they changed anything.

import { isHexColor } from '#shared/colors';
import { newId } from '#shared/ids';
import { clampTintAmount, sortTintEvents, tintEventEnd } from '#shared/tint/cleanTintTrack';
import { tintEventAt, tintLookAt } from '#shared/tint/tintTimeline';
import type { Project } from '#shared/types/project';
import {
  DEFAULT_FILL_COLOR,
  neutralLook,
  newTintTrack,
  type TintAmount,
  type TintEase,
  type TintEvent,
  type TintLook,
  type TintTrack,
} from '#shared/types/tint';

export type TintPreset = 'black' | 'white' | 'color' | 'desaturate' | 'normal';

/** `refused` says why there is none. It ends a sentence that names what was wanted. */
export type AddedTintEvent = { event: TintEvent } | { refused: string };

/** The frames of the edit, as rules of time need them. */
export interface TintTimes {
  /** An event that starts this close to a time starts there. */
  readonly toleranceSec: number;
  /** The shortest event. */
  readonly minDurSec: number;
}

export function addTintTrack(project: Project): boolean {
  if (project.tint) return false;
  project.tint = newTintTrack();
  return true;
}

export function removeTintTrack(project: Project): boolean {
  if (!project.tint) return false;
  project.tint = null;
  return true;
}

export function setTintEnabled({ tint }: Project, enabled: boolean): boolean {
  if (!tint || tint.enabled === enabled) return false;
  tint.enabled = enabled;
  return true;
}

/** The look that an edit at this time changes: that of the last event that has begun, else the base. */
export function editTargetLook(track: TintTrack, sec: number, toleranceSec: number): TintLook {
  return tintEventAt(track, sec, toleranceSec)?.look ?? track.base;
}

export function setTintAmount(look: TintLook, amount: TintAmount, value: number): boolean {
  const clamped = clampTintAmount(amount, value);
  if (Math.abs(clamped - look[amount]) < 1e-9) return false;
  look[amount] = clamped;
  return true;
}

export function setTintColor(look: TintLook, which: 'washColor' | 'fillColor', color: string): boolean {
  const written = color.toLowerCase();
  if (!isHexColor(written) || look[which] === written) return false;
  look[which] = written;
  return true;
}

export function resetTintLook(look: TintLook): boolean {
  const neutral = neutralLook();
  const isNeutral = (Object.keys(neutral) as (keyof TintLook)[]).every((key) => look[key] === neutral[key]);
  Object.assign(look, neutral);
  return !isNeutral;
}

/** Without a look of its own the event starts with the one in force there: nothing changes until it is edited. */
export function addTintEvent(
  { tint }: Project,
  atSec: number,
  durSec: number,
  { toleranceSec, minDurSec }: TintTimes,
  look?: TintLook,
  ease: TintEase = 'linear',
): AddedTintEvent {
  if (!tint) return { refused: 'there is no Tint Track. Insert one first (Insert > Tint Track).' };
  const { events } = tint;
  const wantedSec = Math.max(0, atSec);
  for (const event of events) {
    if (Math.abs(event.atSec - wantedSec) <= toleranceSec) {
      return { refused: 'a tint event already starts here.' };
    }
    if (wantedSec > event.atSec && wantedSec < tintEventEnd(event) - toleranceSec) {
      return { refused: "the playhead is inside another tint event. Move it past that event's end." };
    }
  }
  // An event may end between two frames.
  const before = events.findLast((event) => event.atSec < wantedSec);
  const startSec = Math.max(wantedSec, before ? tintEventEnd(before) : 0);
  const roomSec =
    Math.min(...events.filter((event) => event.atSec > wantedSec).map((event) => event.atSec)) - startSec;
  if (roomSec < minDurSec - 1e-9) {
    return { refused: 'there is less than a frame of room before the next tint event.' };
  }
  const event: TintEvent = {
    id: newId('tint'),
    atSec: startSec,
    durSec: Math.min(roomSec, Math.max(minDurSec, durSec)),
    ease,
    look: { ...(look ?? tintLookAt(tint, startSec)) },
  };
  events.push(event);
  sortTintEvents(events);
  return { event };
}

/** What a preset makes of the look that it starts from. */
function presetLook(preset: TintPreset, from: TintLook, color: string): TintLook {
  switch (preset) {
    case 'black':
      return { ...from, fill: 100, fillColor: '#000000' };
    case 'white':
      return { ...from, fill: 100, fillColor: '#ffffff' };
    case 'color':
      return { ...from, fill: 100, fillColor: isHexColor(color) ? color.toLowerCase() : DEFAULT_FILL_COLOR };
    case 'desaturate':
      return { ...from, saturation: -100 };
    case 'normal':
      return neutralLook();
  }
}

/** An event that starts there gets the preset's look, else there is a new one; and a track, if need be. */
export function applyTintPreset(
  project: Project,
  preset: TintPreset,
  atSec: number,
  durSec: number,
  times: TintTimes,
  color: string,
): AddedTintEvent {
  addTintTrack(project);
  const track = project.tint as TintTrack;
  const event = track.events.find((one) => Math.abs(one.atSec - atSec) <= times.toleranceSec);
  const lookBefore = tintLookAt(track, event ? event.atSec - 1e-6 : atSec);
  const look = presetLook(preset, lookBefore, color);
  if (!event) return addTintEvent(project, atSec, durSec, times, look, 'smooth');
  event.look = look;
  return { event };
}

export function findTintEvent({ tint }: Project, eventId: string): TintEvent | undefined {
  return tint?.events.find(({ id }) => id === eventId);
}

/** The event goes no further than its neighbours let it. */
export function moveTintEvent(project: Project, eventId: string, toSec: number): boolean {
  const event = findTintEvent(project, eventId);
  if (!event) return false;
  const [fromSec, untilSec] = roomOf(project, event);
  const atSec = Math.min(Math.max(toSec, fromSec), Math.max(fromSec, untilSec - event.durSec));
  if (Math.abs(atSec - event.atSec) < 1e-9) return false;
  event.atSec = atSec;
  return true;
}

export function resizeTintEvent(
  project: Project,
  eventId: string,
  edge: 'start' | 'end',
  toSec: number,
  minDurSec: number,
): boolean {
  const event = findTintEvent(project, eventId);
  if (!event) return false;
  const [fromSec, untilSec] = roomOf(project, event);
  let startSec = event.atSec;
  let endSec = tintEventEnd(event);
  if (edge === 'start') startSec = Math.max(fromSec, Math.min(toSec, endSec - minDurSec));
  else endSec = Math.min(untilSec, Math.max(toSec, startSec + minDurSec));
  const durSec = endSec - startSec;
  if (Math.abs(durSec - event.durSec) < 1e-9) return false;
  Object.assign(event, { atSec: startSec, durSec });
  return true;
}

export function setTintEventLength(
  project: Project,
  eventId: string,
  durSec: number,
  minDurSec: number,
): boolean {
  const event = findTintEvent(project, eventId);
  return event !== undefined && resizeTintEvent(project, eventId, 'end', event.atSec + durSec, minDurSec);
}

export function setTintEventEase(project: Project, eventId: string, ease: TintEase): boolean {
  const event = findTintEvent(project, eventId);
  if (!event || event.ease === ease) return false;
  event.ease = ease;
  return true;
}

/** The look before it carries on. */
export function deleteTintEvent({ tint }: Project, eventId: string): boolean {
  const at = tint?.events.findIndex(({ id }) => id === eventId) ?? -1;
  if (at < 0) return false;
  tint?.events.splice(at, 1);
  return true;
}

/** From the end of the event before to the start of the one after. */
function roomOf({ tint }: Project, event: TintEvent): [fromSec: number, untilSec: number] {
  const events = tint?.events ?? [];
  const at = events.indexOf(event);
  const before = events[at - 1];
  return [before ? tintEventEnd(before) : 0, events[at + 1]?.atSec ?? Number.POSITIVE_INFINITY];
}
